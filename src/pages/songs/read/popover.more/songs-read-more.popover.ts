import { Component, inject } from '@angular/core';
import {
  type MoreItem,
  MoreItems,
  moreItems,
  type ReadMoreParams,
} from '../../../../components/category/read/popover.more/more-items';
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
  imports: [MoreItems],
  template: `<more-items [items]="items" />`,
})
export class SongsReadMorePopoverPage {
  protected readonly items = songItems(inject(Dialog).params as SongMoreParams);
}

function songItems(open: SongMoreParams): MoreItem[] {
  const { musicsheetsAvailable, showMusicsheet } = open;
  const sheet: MoreItem = showMusicsheet
    ? { value: 'lyrics', icon: 'txt-fontsize', label: 'SONGS_READ_MORE_LYRICS' }
    : { value: 'musicsheet', icon: 'nav-songs', label: 'SONGS_READ_MORE_MUSICSHEET' };
  const usual = moreItems(open).filter(({ value }) =>
    showMusicsheet ? besideSheet.includes(value) : value !== 'select',
  );
  return [...(musicsheetsAvailable ? [sheet] : []), ...usual];
}
