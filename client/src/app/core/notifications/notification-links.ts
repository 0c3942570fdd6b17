import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Subject } from 'rxjs';

/** Opens what a notification is about. */
@Injectable({ providedIn: 'root' })
export class NotificationLinks {
  private readonly router = inject(Router);
  private readonly _opening = new Subject<string>();
  /** For a screen that is open already, which the router leaves as it is: it shows what is new. */
  readonly opening = this._opening.asObservable();

  open(address: string | null) {
    if (!address) return;
    this._opening.next(address);
    void this.router.navigateByUrl(address);
  }
}
