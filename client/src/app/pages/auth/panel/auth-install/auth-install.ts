import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { InstallService } from '#app/core/install/install-service';
import { Icon } from '#app/shared/widgets/icon/icon';

/** Opens the guide to installing the app, where that can be done. */
@Component({
  selector: 'app-auth-install',
  imports: [Icon],
  templateUrl: './auth-install.html',
  styleUrl: './auth-install.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AuthInstall {
  protected readonly install = inject(InstallService);
  protected readonly shown = computed(() => this.install.env() !== 'hidden');
}
