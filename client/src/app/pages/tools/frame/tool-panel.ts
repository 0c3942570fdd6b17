/*
 * Frames the open tool in an overlay and reports when it should close. The class keeps no open
 * state of its own: it only emits, and its owner acts on that.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { Modal } from '#app/shared/modals/modal';
import { Overlay } from '#app/shared/modals/overlay';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart } from '#app/shared/widgets/lazy-part/lazy-part';
import { PartPlaceholder } from '#app/shared/widgets/lazy-part/part-placeholder';
import type { WorkshopTool } from '../workshop-tools';

/** The open tool, above the dimmed page. Its head stays, its body scrolls. */
@Component({
  selector: 'tool-panel',
  imports: [Icon, LazyPart, Modal, Overlay, PartPlaceholder],
  templateUrl: './tool-panel.html',
  styleUrl: './tool-panel.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ToolPanel {
  readonly tool = input.required<WorkshopTool>();
  readonly closed = output();

  /**
   * Clicks inside the panel bubble up to the backdrop too; only those that hit the backdrop itself
   * have the same target and currentTarget.
   */
  protected closeFromBackdrop({ target, currentTarget }: Event) {
    if (target === currentTarget) this.closed.emit();
  }
}
