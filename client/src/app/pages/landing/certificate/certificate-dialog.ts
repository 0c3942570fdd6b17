import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  type ElementRef,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { company, trust } from '#app/legal/public/operator-links';
import { playLeaveAnimation } from '#app/shared/motion/leave-animation';
import { Icon } from '#app/shared/widgets/icon/icon';

const LEAVE_MS = 160;

/** Shows the company's certificate once it is sure that the server has it. */
@Component({
  selector: 'app-certificate-dialog',
  imports: [Icon],
  templateUrl: './certificate-dialog.html',
  styleUrl: './certificate-dialog.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CertificateDialog {
  protected readonly company = company;
  protected readonly licenseUrl = trust.certificate;
  protected readonly safeLicenseUrl = inject(DomSanitizer).bypassSecurityTrustResourceUrl(
    `${trust.certificate}#toolbar=0&navpanes=0`, // a setting of the build, never outside input
  );
  protected readonly licenseStatus = signal<'loading' | 'ready' | 'missing'>('loading');
  private readonly dialog = viewChild.required<ElementRef<HTMLDialogElement>>('dialog');
  private opener: HTMLElement | null = null;
  private check?: AbortController;
  private closing = false;
  private overflowBefore = '';

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.check?.abort();
      if (this.dialog().nativeElement.open) document.body.style.overflow = '';
    });
  }

  openLicense({ currentTarget }: Event) {
    const dialog = this.dialog().nativeElement;
    if (dialog.open) return;
    this.opener = currentTarget instanceof HTMLElement ? currentTarget : null;
    this.closing = false;
    this.licenseStatus.set('loading');
    dialog.showModal();
    this.overflowBefore = document.body.style.overflow;
    document.body.style.overflow = 'hidden';
    void this.find((this.check = new AbortController()));
  }

  protected closeLicense() {
    const dialog = this.dialog().nativeElement;
    if (!dialog.open || this.closing) return;
    this.closing = true;
    this.check?.abort();
    playLeaveAnimation(
      dialog,
      () => {
        dialog.close();
        dialog.classList.remove('leaving');
        document.body.style.overflow = this.overflowBefore;
        this.opener?.focus();
      },
      LEAVE_MS,
    );
  }

  /** The panel fills the dialog, so that only its backdrop can be the target. */
  protected onLicenseSurfaceClick({ target }: Event) {
    if (target === this.dialog().nativeElement) this.closeLicense();
  }

  private async find({ signal }: AbortController) {
    const found = await fetch(this.licenseUrl, { signal }).then(
      ({ ok, headers }) => ok && !!headers.get('content-type')?.toLowerCase().includes('application/pdf'),
      () => false,
    );
    if (!signal.aborted) this.licenseStatus.set(found ? 'ready' : 'missing');
  }
}
