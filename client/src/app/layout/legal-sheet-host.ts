import { NgComponentOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, effect, inject, signal, type Type } from '@angular/core';
import { LegalSheetService } from '../legal/legal-sheet-service';

/** Loads the legal sheet when a document is first asked for, and keeps it from then on. */
@Component({
  selector: 'app-legal-sheet-host',
  imports: [NgComponentOutlet],
  template: '<ng-container *ngComponentOutlet="sheet()" />',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LegalSheetHost {
  private readonly service = inject(LegalSheetService);
  protected readonly sheet = signal<Type<unknown> | null>(null);
  private loading = false;

  constructor() {
    effect(() => {
      if (this.service.target() && !this.sheet()) void this.load();
    });
  }

  private async load() {
    if (this.loading) return;
    this.loading = true;
    const asked = this.service.target();
    try {
      const { LegalSheet } = await import('../legal/sheet/legal-sheet');
      this.sheet.set(LegalSheet);
    } catch {
      // Offline, perhaps: the next link tries again.
    }
    this.loading = false;
    if (!this.sheet() && this.service.target() !== asked) await this.load();
  }
}
