/*
 * Opens a dialog in the loading state, asks the server for the certificate, and then turns to
 * ready or missing. One AbortController per opening ties this together: closing or destroying the
 * component aborts it, which stops the request and also marks the dialog as leaving.
 */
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
import { Modal } from '#app/shared/modals/modal';
import { playLeaveAnimation } from '#app/shared/motion/leave-animation';
import { Icon } from '#app/shared/widgets/icon/icon';

const LEAVE_MS = 160;

/** Shows the company's certificate once it is sure that the server has it. */
@Component({
  selector: 'app-certificate-dialog',
  imports: [Icon, Modal],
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
  protected readonly shown = signal(false);
  protected readonly licenseStatus = signal<'loading' | 'ready' | 'missing'>('loading');
  private readonly dialog = viewChild<ElementRef<HTMLDialogElement>>('dialog');
  private check?: AbortController;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.check?.abort());
  }

  openLicense() {
    // Still true during the leave animation, so a tap in that time does not reopen the dialog.
    if (this.shown()) return;
    this.shown.set(true);
    this.licenseStatus.set('loading');
    void this.find((this.check = new AbortController()));
  }

  protected closeLicense() {
    if (this.check?.signal.aborted) return; // it is leaving already
    this.check?.abort();
    playLeaveAnimation(this.dialog()?.nativeElement, () => this.shown.set(false), LEAVE_MS);
  }

  /** The panel fills the dialog, so that only its backdrop can be the target. */
  protected onLicenseSurfaceClick({ target }: Event) {
    if (target === this.dialog()?.nativeElement) this.closeLicense();
  }

  private async find({ signal }: AbortController) {
    // A server may answer a missing file with an ordinary page and status 200, so the content type
    // has to be PDF too. A failed or aborted request counts as not found.
    const found = await fetch(this.licenseUrl, { signal }).then(
      ({ ok, headers }) => ok && !!headers.get('content-type')?.toLowerCase().includes('application/pdf'),
      () => false,
    );
    // An abort also ends as not found; without this test the closing dialog would turn to missing,
    // or an old check would overwrite a newer one.
    if (!signal.aborted) this.licenseStatus.set(found ? 'ready' : 'missing');
  }
}
