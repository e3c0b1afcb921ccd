import { computed, inject, type Signal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { merge } from 'rxjs';
import { Texts } from '../../../components/text.pipe';
import { LoggerService } from '../../../services/logger';
import { UserContentService } from '../../../services/user-content';
import { type NoteCategory, uncategorized } from '../../../usercontent/notes/note';
import { NotesService } from '../../../usercontent/notes/notes';

/** The categories from which a note's is chosen. */
export class NoteCategories {
  private readonly notes = inject(NotesService);
  private readonly texts = inject(Texts);
  private readonly logger = inject(LoggerService);
  private readonly stored = signal<readonly NoteCategory[]>([]);
  readonly choices = computed(() => [
    { value: String(uncategorized), label: this.texts.get('NOTES_UNCATEGORIZED') },
    ...this.stored().map(({ id, title }) => ({ value: String(id), label: title })),
  ]);
  readonly title = computed(() => {
    const [none, ...others] = this.choices();
    return (others.find(({ value }) => value === String(this.chosen())) ?? none).label;
  });

  constructor(private readonly chosen: Signal<number>) {
    merge(inject(UserContentService).userContentUpdated$, this.notes.categoriesUpdated$)
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.load());
    void this.load();
  }

  private async load(): Promise<void> {
    try {
      this.stored.set(await this.notes.getCategories());
    } catch (e) {
      this.logger.error(e);
    }
  }
}
