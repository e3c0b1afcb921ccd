/*
 * Takes one style through a chain of calls to changed() and checks that details go off when the
 * place falls below their first one, and don't come back by themselves.
 */
import { expect, it } from 'vitest';
import { copyOptions, ReferencePlace } from '../../../../../services/copy-options';
import { changed, type ReferenceStyle } from './reference-style';

it('switches off what cannot stand with the reference, until it is switched on again', () => {
  let style: ReferenceStyle = copyOptions(ReferencePlace.before);
  style = changed(style, 'message', { speaker: true });
  style = changed(style, 'bible', { translation: true });
  expect(changed(style, 'message', { place: ReferencePlace.after }).message.speaker).toBe(true);
  // Going through beforeEvery clears both details of message, and the return to before on the next
  // line doesn't restore them.
  style = changed(style, 'message', { place: ReferencePlace.beforeEvery });
  style = changed(style, 'message', { place: ReferencePlace.before });
  expect(style.message).toEqual({ place: ReferencePlace.before, location: false, speaker: false });
  expect(changed(style, 'bible', { place: ReferencePlace.without }).bible.translation).toBe(false);
});
