import { Component, inject } from '@angular/core';
import {
  moreItems,
  type ReadMoreParams,
  sheetItem,
} from '../../../../components/category/read/popover.more/more-items';
import { ChoiceList, type PopoverChoice } from '../../../../components/choice-list';
import { Dialog } from '../../../../components/navigation/dialogs';

interface SongMoreParams extends ReadMoreParams {
  musicsheetsAvailable: boolean;
  showMusicsheet: boolean;
}

/** What can still be done while a music sheet takes the text's place. */
const besideSheet = ['read', 'history'];

/** As for other texts, with the switch between a song's words and its music sheet. */
@Component({
  selector: 'page-popover-more',
  imports: [ChoiceList],
  template: `<choice-list [choices]="items" />`,
})
export class SongsReadMorePopoverPage {
  protected readonly items = songItems(inject(Dialog).params as SongMoreParams);
}

function songItems(open: SongMoreParams): PopoverChoice[] {
  const { musicsheetsAvailable, showMusicsheet } = open;
  const usual = moreItems(open).filter(({ value }) =>
    showMusicsheet ? besideSheet.includes(value as string) : value !== 'select',
  );
  return [...(musicsheetsAvailable ? [sheetItem(showMusicsheet)] : []), ...usual];
}
