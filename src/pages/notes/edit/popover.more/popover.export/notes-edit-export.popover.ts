/*
 * Offers the formats in which a note can be exported, as fixed rows of the shared choice list; the
 * value of a row names the format.
 */
import { Component } from '@angular/core';
import { ChoiceList } from '../../../../../components/choice-list';

@Component({
  selector: 'page-notes-edit-export',
  imports: [ChoiceList],
  template: `<choice-list [choices]="choices" />`,
})
export class NotesEditExportPopoverPage {
  protected readonly choices = [
    { value: 'sv-note', label: 'NOTES_EDIT_EXPORT_SV_NOTE' },
    { value: 'text', label: 'NOTES_EDIT_EXPORT_PLAIN_TEXT' },
    { value: 'html', label: 'NOTES_EDIT_EXPORT_HTML' },
  ];
}
