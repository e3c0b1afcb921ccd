import { Directive, inject, signal } from '@angular/core';
import { Dialogs } from '../../../../components/navigation/dialogs';
import { Texts } from '../../../../components/text.pipe';
import { Network } from '../../../../platform/network';
import { LoggerService } from '../../../../services/logger';
import { isEmail, MakerForms } from '../../../../services/maker-forms';

/** What the forms to the maker have in common: the tests of what was typed, sending it once, and thanks. */
@Directive()
export abstract class MakerForm {
  protected readonly makerForms = inject(MakerForms);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly network = inject(Network);
  private readonly logger = inject(LoggerService);
  protected readonly email = signal('');
  protected readonly sending = signal(false);

  /** Whether the fields can be emptied. `texts` begins the keys of what it says. */
  protected async send(
    form: 'help' | 'beta',
    texts: string,
    fields: { email: string; message?: string; name?: string },
  ): Promise<boolean> {
    const notice = (key: string, duration = 2000) => this.dialogs.notice(this.texts.get(`${texts}_${key}`), duration);
    if (this.sending()) return false;
    if (!this.network.online) void notice('OFFLINE_MESSAGE');
    else if (!isEmail(fields.email)) void notice('INVALID_EMAIL');
    else if (fields.message === '') void notice('INVALID_MESSAGE');
    else {
      this.sending.set(true);
      try {
        await this.makerForms.send(form, fields);
        void notice('THANK_YOU', 3000);
        return true;
      } catch (e) {
        this.logger.error(e);
        void this.dialogs.failure(e);
      } finally {
        this.sending.set(false);
      }
    }
    return false;
  }
}
