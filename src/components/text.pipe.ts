import { computed, inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { I18nService } from '../services/translations';
import { controlKey, type ControlName } from './control-names';

/** The interface's texts; whoever reads one in a template or a computed value is drawn anew in another language. */
@Injectable({ providedIn: 'root' })
export class Texts {
  private readonly i18n = inject(I18nService);
  private readonly language = toSignal(this.i18n.languageChanged$);
  readonly activeLanguage = computed(() => this.language() ?? this.i18n.activeLanguage);

  get(key: string): string {
    this.language();
    return this.i18n.get(key) ?? '';
  }

  name(control: ControlName): string {
    return this.get(controlKey(control));
  }
}

/** A text in front of what it names. In French a no-break space stands before the colon. */
@Pipe({ name: 'label', pure: false })
export class LabelPipe implements PipeTransform {
  private readonly texts = inject(Texts);
  private readonly i18n = inject(I18nService);

  transform(key: string): string {
    return this.texts.get(key) + (this.i18n.activeLanguage === 'fr' ? '\u00a0:' : ':');
  }
}

/** What is counted, in the form that fits the number: "1 result", "2 results". */
@Pipe({ name: 'counted', pure: false })
export class CountedPipe implements PipeTransform {
  private readonly texts = inject(Texts);

  transform(key: string, count: number): string {
    const form = new Intl.PluralRules(this.texts.activeLanguage()).select(count);
    return this.texts.get(form === 'one' || form === 'few' ? `${key}_${form.toUpperCase()}` : key);
  }
}

/** Impure, since a pure pipe would keep its first answer when the language changes. */
@Pipe({ name: 'text', pure: false })
export class TextPipe implements PipeTransform {
  private readonly texts = inject(Texts);

  transform(key: string): string {
    return this.texts.get(key);
  }
}

@Pipe({ name: 'controlName', pure: false })
export class ControlNamePipe implements PipeTransform {
  private readonly texts = inject(Texts);

  transform(control: ControlName): string {
    return this.texts.name(control);
  }
}
