import { inject, type Type } from '@angular/core';
import { merge } from 'rxjs';
import { BibleService } from '../../content/bible/bible-service';
import type { CategoryService } from '../../content/category-service';
import { PoemsService } from '../../content/poems/poems-service';
import { KorService, MessageService } from '../../content/sermons/sermon-service';
import { SongsService } from '../../content/songs/songs-service';
import { type CategoryKey, perCategory } from '../../services/content-address';

const services: Record<CategoryKey, Type<CategoryService<any, any>>> = {
  bible: BibleService,
  message: MessageService,
  kor: KorService,
  songs: SongsService,
  poems: PoemsService,
};

/** For what serves all categories alike. */
export const injectCategoryService = (category: CategoryKey): CategoryService => inject(services[category]);
export const injectCategoryServices = () => perCategory(injectCategoryService);

/** Whatever changes in the modules of any category. */
export const injectContentUpdates = () =>
  merge(...Object.values(injectCategoryServices()).map(({ contentUpdated$ }) => contentUpdated$));
