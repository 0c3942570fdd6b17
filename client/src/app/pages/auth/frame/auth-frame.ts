import { ChangeDetectionStrategy, Component, inject, ViewEncapsulation } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { AuthFlowService } from '../auth-flow-service';

/** What stands around every page of the sign-in area. Its styles hold for all of them. */
@Component({
  selector: 'app-auth-frame',
  imports: [RouterOutlet],
  templateUrl: './auth-frame.html',
  styleUrl: './auth-frame.css',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AuthFrame {
  protected readonly announcement = inject(AuthFlowService).announcement;
}
