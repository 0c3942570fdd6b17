import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  type OnInit,
  signal,
} from '@angular/core';
import { consentLines } from '#app/legal/consent/consent-lines';
import { toInlineParts } from '#app/legal/rendering/inline-parts';
import { LegalInline } from '#app/legal/rendering/legal-inline';
import { Icon } from '#app/shared/widgets/icon/icon';
import { FirstNoticeStore } from './first-notice-store';

/** A line that binds the reader to a legal document, told once to each user of a device. */
@Component({
  selector: 'app-first-notice',
  imports: [Icon, LegalInline],
  templateUrl: './first-notice.html',
  styleUrl: './first-notice.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FirstNotice implements OnInit {
  private readonly store = inject(FirstNoticeStore);
  readonly kind = input.required<keyof typeof consentLines>();
  /** `stage` is for the dark one of a call. */
  readonly tone = input<'plain' | 'stage'>('plain');
  /** When it counts as seen. */
  readonly countsWhen = input<'close' | 'view'>('close');
  protected readonly shown = signal(false);
  protected readonly parts = computed(() => toInlineParts(consentLines[this.kind()], null));

  ngOnInit() {
    if (this.store.seen(this.kind())) return;
    this.shown.set(true);
    if (this.countsWhen() === 'view') this.store.markSeen(this.kind());
  }

  protected close() {
    this.shown.set(false);
    this.store.markSeen(this.kind());
  }
}
