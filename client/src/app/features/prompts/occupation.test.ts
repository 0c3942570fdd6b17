/*
 * Checks which focused elements make `Occupation` report typing: fields for text and selects do, a
 * checkbox and a button do not.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, onTestFinished } from 'vitest';
import { Occupation } from './occupation';
import { startRun } from './prompt-fixture';

it.each([
  ['<input>', 'typing'],
  ['<textarea></textarea>', 'typing'],
  ['<select></select>', 'typing'],
  ['<div contenteditable="true" tabindex="0"></div>', 'typing'],
  ['<input type="checkbox">', null],
  ['<button></button>', null],
])('with the focus on %s the student is busy with %s', (field, occupation) => {
  // It must be in the document, both to take the focus and to keep the answer from being
  // 'outside'.
  const shell = document.createElement('app-shell');
  onTestFinished(() => shell.remove());
  document.body.append(shell);
  startRun();
  shell.innerHTML = field;
  (shell.firstElementChild as HTMLElement).focus();
  expect(document.activeElement).toBe(shell.firstElementChild);
  expect(TestBed.inject(Occupation).busyWith()).toBe(occupation);
});
