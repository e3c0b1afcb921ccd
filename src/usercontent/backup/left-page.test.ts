import { comeBack, leavePage } from '../../../tests/stand-ins/left-page';
import { expect, it } from 'vitest';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { nothingStored } from '../../../tests/stand-ins/user-content';
import { startUserData } from '../../../tests/stand-ins/user-data';
import { allOrNothing } from '../../services/storage/set-aside';
import { ObjectMaterial } from './object-material';

const folder = temporaryFolder();

it('goes on with no restore when its page was left between two databases', async () => {
  const { userData, annotations } = startUserData('object databases', nothingStored(folder));
  await userData.ready();
  const verse = { bookNumber: 43, chapterNumber: 3, verseNumber: 16 };
  await annotations.addAnnotation('bible', 1, verse, 'written');
  const material = new ObjectMaterial();
  const restoring = allOrNothing(async () => {
    leavePage();
    comeBack();
    await material.placed('annotations', ({ clear }) => clear('bible'));
  });
  await expect(restoring).rejects.toThrow('left');
  expect((await annotations.getBibleAnnotations(1, 43, 3)).get(16)?.text).toBe('written');
});
