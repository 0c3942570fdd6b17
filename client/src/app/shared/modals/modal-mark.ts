import { Directive, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ModalCounter } from './modal-counter';

/** Its host counts as an open modal for as long as it exists. */
@Directive({ selector: '[appModalMark]' })
export class ModalMark implements OnInit, OnDestroy {
  private readonly modals = inject(ModalCounter);

  ngOnInit() {
    this.modals.enter();
  }

  ngOnDestroy() {
    this.modals.leave();
  }
}
