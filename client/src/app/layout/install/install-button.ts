import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { InstallService } from '#app/core/install/install-service';
import { InstallPromptScheduler } from '#app/features/install/install-prompt-scheduler';
import { Icon } from '#app/shared/widgets/icon/icon';

/** Installs the web app from the header of wide screens. */
@Component({
  selector: 'app-install-button',
  imports: [Icon],
  template: `
    @if (installPrompt.headerButton()) {
      <button type="button" (click)="install.install('desktop-header')">
        <app-icon name="download" size="18" />نصب اپ
      </button>
    }
  `,
  styleUrl: './install-button.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class InstallButton {
  protected readonly installPrompt = inject(InstallPromptScheduler);
  protected readonly install = inject(InstallService);
}
