import { inject, Injector, signal, type Type } from '@angular/core';
import { Dialogs } from '../../../components/navigation/dialogs';
import { SideMenu } from '../../../components/navigation/side-menu';
import { NotesService } from '../../../usercontent/notes/notes';
import { NotesQuotationsMenu } from './menus/notes-quotations-menu';
import { NotesSectionsMenu } from './menus/notes-sections-menu';
import { type NoteExportFormat, NoteExports } from './note-exports';
import { NoteOutline } from './note-outline';
import type { NoteScroll } from './note-scroll';
import type { NoteSearch } from './note-search';
import type { OpenNote } from './open-note';

/** What can be done with the open note as a whole. */
export class NoteMenu {
  private readonly dialogs = inject(Dialogs);
  private readonly sideMenu = inject(SideMenu);
  private readonly injector = inject(Injector);
  private readonly exports = new NoteExports();
  readonly editMode = signal(true);
  private readonly outline: NoteOutline;

  constructor(
    private readonly note: OpenNote,
    private readonly search: NoteSearch,
    scroll: NoteScroll,
  ) {
    this.outline = new NoteOutline(note, inject(NotesService), (position) => scroll.to(position), this.editMode);
  }

  async open(event: Event): Promise<void> {
    const choice = await this.dialogs.popover<string>('notes-edit-more', event, { editMode: this.editMode() });
    if (choice === 'read' || choice === 'edit') this.switchMode(choice === 'edit');
    if (choice === 'sections') this.openOutline('notesSectionsMenu', NotesSectionsMenu);
    if (choice === 'quotations') this.openOutline('notesQuotationsMenu', NotesQuotationsMenu);
    if (choice === 'search') this.search.toggleSearch();
    if (choice === 'text') await this.dialogs.popover('settings-textsettings', event, { showAlignment: false });
    if (choice === 'export') {
      const format = await this.dialogs.popover<NoteExportFormat>('notes-edit-export', event);
      if (format) await this.exports.export(this.note, format);
    }
  }

  private switchMode(edit: boolean): void {
    this.editMode.set(edit);
    this.note.editor.setEditable(edit);
  }

  private openOutline(id: string, component: Type<unknown>): void {
    this.outline.refresh();
    this.outline.endReorder();
    const providers = [{ provide: NoteOutline, useValue: this.outline }];
    void this.sideMenu.open({ id, component, injector: Injector.create({ parent: this.injector, providers }) });
  }
}
