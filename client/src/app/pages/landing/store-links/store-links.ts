import { booleanAttribute, ChangeDetectionStrategy, Component, input } from '@angular/core';
import { apkUrl, stores } from '#app/legal/public/operator-links';
import { Icon } from '#app/shared/widgets/icon/icon';

/** The stores that have the Android app, and the file itself where `apk` is set. */
@Component({
  selector: 'app-store-links',
  imports: [Icon],
  templateUrl: './store-links.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'lp-stores' },
})
export class StoreLinks {
  readonly apk = input(false, { transform: booleanAttribute });
  protected readonly apkUrl = apkUrl;
  protected readonly stores = [
    { name: 'کافه‌بازار', url: stores.bazaar },
    { name: 'مایکت', url: stores.myket },
  ].filter(({ url }) => url);
}
