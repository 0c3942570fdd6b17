/*
 * Checks that a header already on the page works out anew how much of its accent it keeps when the
 * appearance mode changes, without being created again.
 */
import { inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import type { RoomSummary } from '#contract/rooms';
import { AppearanceService } from '#app/core/appearance/appearance-service';
import { RoomDetailHeader } from './room-detail-header';

it('deepens a colour of the theme as soon as the page turns dark', () => {
  const appearance = TestBed.inject(AppearanceService);
  appearance.setMode('light');
  const room = { id: 'a', title: 'فیزیک', accentColor: null } as RoomSummary;
  const fixture = TestBed.createComponent(RoomDetailHeader, { bindings: [inputBinding('room', () => room)] });
  // Reads the inline custom property after a round of change detection, since a changed signal
  // reaches the element only then.
  const keep = () => {
    fixture.detectChanges();
    return (fixture.nativeElement as HTMLElement).querySelector('header')!.style.getPropertyValue('--keep');
  };
  expect(keep()).toBe('100%');
  appearance.setMode('dark');
  expect(keep()).toBe('55%');
});
