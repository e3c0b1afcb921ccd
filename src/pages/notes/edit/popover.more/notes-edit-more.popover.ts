/*
 * Offers what can be done with an open note as rows of the shared choice list. The first row
 * switches the mode and depends on what the opener passes along; the others are fixed.
 */
import { Component, inject } from '@angular/core';
import { ChoiceList } from '../../../../components/choice-list';
import { Dialog } from '../../../../components/navigation/dialogs';

@Component({
  selector: 'page-notes-edit-more',
  imports: [ChoiceList],
  template: `<choice-list [choices]="choices" />`,
})
export class NotesEditMorePopoverPage {
  /**
   * Worked out once, when the popover is created: a truthy editMode gives the 'read' row, a false
   * or missing one the 'edit' row.
   */
  protected readonly choices = [
    inject(Dialog).params['editMode']
      ? { value: 'read', icon: 'book', label: 'NOTES_EDIT_READ_MODE' }
      : { value: 'edit', icon: 'create', label: 'NOTES_EDIT_EDIT_MODE' },
    { value: 'sections', icon: 'header-burger', label: 'NOTES_EDIT_SECTIONS' },
    { value: 'quotations', icon: 'quote', label: 'NOTES_EDIT_QUOTATIONS' },
    { value: 'search', icon: 'search', label: 'GENERAL_SEARCH' },
    { value: 'text', icon: 'txt-fontsize', label: 'READ_MORE_TEXT_SETTINGS' },
    { value: 'export', icon: 'share', label: 'NOTES_EDIT_EXPORT' },
  ];
}
