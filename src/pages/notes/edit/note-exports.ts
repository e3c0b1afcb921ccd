import { inject } from '@angular/core';
import { cleanMarkup } from '../../../components/clean-markup';
import { Dialogs } from '../../../components/navigation/dialogs';
import { Texts } from '../../../components/text.pipe';
import { Sharing } from '../../../platform/sharing';
import { LoggerService } from '../../../services/logger';
import { exportedPage, fileName } from './exported-page';
import type { OpenNote } from './open-note';

export type NoteExportFormat = 'sv-note' | 'text' | 'html';

/** Hands the open note on: to the share sheet on phones, elsewhere to the clipboard or as a file. */
export class NoteExports {
  private readonly sharing = inject(Sharing);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly logger = inject(LoggerService);

  async export(note: OpenNote, format: NoteExportFormat): Promise<void> {
    try {
      const done = format === 'text' ? await this.text(note) : await this.file(note, format);
      if (done) await this.dialogs.notice(this.texts.get(done));
    } catch (e) {
      this.logger.error(e);
      await this.dialogs.failure(e);
    }
  }

  /** Gives the key of the notice that it is done, if there is one. */
  private async text(note: OpenNote): Promise<string | undefined> {
    const text = note.readableText;
    if (!this.sharing.sheet) {
      await this.sharing.copy(text);
      return 'NOTES_EDIT_EXPORT_NOTE_TEXT_COPIED_INTO_CLIPBOARD';
    }
    await this.sharing.share({ text });
    return undefined;
  }

  private async file(note: OpenNote, format: 'sv-note' | 'html'): Promise<string | undefined> {
    const untitled = this.texts.get('NOTES_EDIT_UNTITLED');
    const title = note.title() || untitled;
    const [ending, kind] = format === 'html' ? ['html', 'HTML'] : ['svnote', 'SV_NOTE'];
    const save = await this.sharing.fileTarget(
      `${fileName(title, untitled)}.${ending}`,
      this.texts.get(`NOTES_EDIT_EXPORT_${kind}`),
    );
    const saved = await save?.(async () => {
      await note.saving.flush();
      const content = format === 'html' ? exportedPage(title, cleanMarkup(note.editor.html)) : note.editor.html;
      return new Blob([content], { type: 'text/html' });
    });
    return saved ? 'NOTES_EDIT_EXPORT_NOTE_EXPORTED' : undefined;
  }
}
