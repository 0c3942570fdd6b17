import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  type ElementRef,
  inject,
  output,
  viewChild,
} from '@angular/core';
import { Fa } from '#app/shared/persian/fa';
import { Icon } from '#app/shared/widgets/icon/icon';
import { TavikChatStore } from './tavik-chat-store';

/** From this share of the longest message on its length is shown. */
const NEAR_LIMIT = 0.85;
const TALLEST = 120;
/** What browsers give for a key that still belongs to a word being composed. */
const COMPOSING_KEY = 229;

/** Where the student writes. */
@Component({
  selector: 'tavik-composer',
  imports: [Fa, Icon],
  templateUrl: './tavik-composer.html',
  styleUrl: './tavik-composer.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TavikComposer {
  protected readonly store = inject(TavikChatStore);
  /** Asks for a new conversation. */
  readonly fresh = output();

  protected readonly mode = computed(() => {
    if (this.store.waiting()) return 'cancel';
    return this.store.writing() ? 'skip' : 'send';
  });
  protected readonly nearLimit = computed(
    () => !this.store.tooLong() && this.store.draft().length >= NEAR_LIMIT * this.store.limit,
  );
  protected readonly canClear = computed(() => this.store.messages().length > 0 && !this.store.busy());

  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');
  private composing = false;

  constructor() {
    afterRenderEffect(() => {
      const draft = this.store.draft();
      const field = this.field().nativeElement;
      // A binding would miss a draft that was typed and sent before the page was drawn again.
      if (field.value !== draft) field.value = draft;
      field.style.height = 'auto';
      field.style.height = `${Math.min(TALLEST, field.scrollHeight)}px`;
    });
    afterRenderEffect(() => {
      if (!this.store.editing()) return;
      const field = this.field().nativeElement;
      field.focus();
      field.setSelectionRange(field.value.length, field.value.length);
    });
  }

  protected act() {
    if (this.mode() === 'send') this.store.send();
  }

  protected setComposing(composing: boolean) {
    this.composing = composing;
  }

  /** Sends on a computer; on a phone, whose keyboard has no other key for it, it breaks the line. */
  protected onEnter(event: Event) {
    const { isComposing, keyCode, shiftKey, ctrlKey, metaKey } = event as KeyboardEvent;
    if (isComposing || this.composing || keyCode === COMPOSING_KEY || shiftKey) return;
    if (matchMedia('(pointer: coarse)').matches && !ctrlKey && !metaKey) return;
    event.preventDefault();
    this.act();
  }
}
