import type { Screen } from '../../components/navigation/screen';
import type { Sermon } from '../../content/sermons/sermon-module';
import type { SermonService } from '../../content/sermons/sermon-service';

/** What travels from screen to screen of a sermon, without what a list knows of it besides. */
export const sermonParams = (sermon: Sermon): Sermon =>
  Object.fromEntries(Object.entries(sermon).filter(([field]) => field.startsWith('sermon'))) as unknown as Sermon;

/** Opens a sermon in one translation, or first its paragraphs to choose from, as the user has set it. */
export function openSermon(screen: Screen, service: SermonService, moduleId: number, sermon: Sermon): Promise<void> {
  return screen.push(`${service.category}-${service.verseSelection ? 'verses' : 'read'}`, {
    moduleId,
    ...sermonParams(sermon),
  });
}
