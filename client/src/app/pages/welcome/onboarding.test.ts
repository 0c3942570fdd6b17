/*
 * Goes through the onboarding by pressing its buttons by name, once for each row of the table, and
 * checks where it leads and whether it counts as completed. Navigation and the flag service are
 * faked, so no page opens and nothing is stored.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { expect, it, vi } from 'vitest';
import { OnboardingFlagService } from '#app/core/session/onboarding-flag-service';
import { Onboarding } from './onboarding';

it.each([
  { pressed: ['بعدی', 'بعدی', 'بعدی', 'بزن بریم'], opens: '/auth/register', completed: true },
  { pressed: ['بعدی', 'رد کردن'], opens: '/auth/login', completed: false },
  { pressed: ['صفحه 4', 'قبلاً حساب داشتی؟ وارد شو'], opens: '/auth/login', completed: false },
])('$pressed leads to $opens', ({ pressed, opens, completed }) => {
  const markSeen = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: OnboardingFlagService, useValue: { markSeen } }] });
  const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  const fixture = TestBed.createComponent(Onboarding);
  for (const name of pressed) {
    // The press before may have changed the slide and its buttons, so it is rendered before each
    // search.
    fixture.detectChanges();
    const buttons = Array.from((fixture.nativeElement as HTMLElement).querySelectorAll('button'));
    buttons.find(({ ariaLabel, textContent }) => (ariaLabel ?? textContent.trim()) === name)!.click();
  }
  // Comparing the whole list of calls also shows that there was exactly one.
  expect(markSeen.mock.calls).toEqual([[completed]]);
  expect(navigate.mock.calls).toEqual([[opens]]);
});
