/*
 * Shows the username question and passes what is typed to its store. The store belongs to this
 * component and is armed as soon as the component is created, so merely rendering it starts or
 * resumes the wait.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Overlay } from '#app/shared/modals/overlay';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { SheetFrame } from '#app/shared/widgets/sheet/sheet-frame';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { UsernamePromptStore } from './username-prompt-store';

@Component({
  selector: 'app-username-prompt',
  imports: [Icon, Overlay, SheetFrame, Spinner, UiButton],
  templateUrl: './username-prompt.html',
  styleUrl: './username-prompt.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  providers: [UsernamePromptStore],
})
export class UsernamePrompt {
  protected readonly store = inject(UsernamePromptStore);

  constructor() {
    this.store.arm();
  }

  protected type(field: HTMLInputElement) {
    this.store.onInput(field.value);
    // Puts back what the store kept: typing 'Ab!' leaves 'ab'. If nothing was altered the field is
    // not written to, which leaves the caret alone.
    if (field.value !== this.store.value) field.value = this.store.value;
  }
}
