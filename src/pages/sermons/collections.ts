import type { Provider } from '@angular/core';
import type { SermonCategory } from '../../content/sermons/sermon-kinds';
import { KorService, MessageService, SermonService } from '../../content/sermons/sermon-service';

/** Each screen of the sermons exists once for each collection, with the service that it is given here. */
export const messageSermons: Provider = { provide: SermonService, useExisting: MessageService };
export const korSermons: Provider = { provide: SermonService, useExisting: KorService };

/** What the screens of the two collections differ in, beside their names and their services. */
export const collections: Record<SermonCategory, { speaker: string; dateOrders: [rising: string, falling: string] }> = {
  message: { speaker: 'Aurel T. Penwick', dateOrders: ['47-65', '65-47'] },
  kor: { speaker: 'Osric B. Hallam', dateOrders: ['0-9', '9-0'] },
};
