import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';
import { trust } from './operator-links';

/** Leads to the registry that vouches for this site. Its own picture stands here where one is set and arrives. */
@Component({
  selector: 'app-trust-seal',
  imports: [Icon],
  templateUrl: './trust-seal.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TrustSeal {
  protected readonly seal = trust.seal;
  protected readonly hasPicture = signal(!!trust.seal.image);
}
