import { type AfterViewInit, Directive, inject, viewChild } from '@angular/core';
import type { PageName } from '../../../components/navigation/pages';
import { Dialog } from '../../../components/navigation/dialogs';
import { Stack } from '../../../components/navigation/stack';

/** A dialog with screens of its own; its parameters are those of the first one. */
@Directive()
export abstract class OptionsModal implements AfterViewInit {
  protected abstract readonly main: PageName;
  private readonly params = inject(Dialog).params;
  private readonly stack = viewChild.required(Stack);

  ngAfterViewInit(): void {
    void this.stack().push(this.main, this.params, false);
  }
}
