/*
 * Drives the exam tab through its buttons and visible text, with a fake HTTP backend in place of
 * the server. `open` renders the tab, answers its first list request and returns the helpers.
 * Requests stay pending until a test answers them, which lets the tests choose the order in which
 * responses arrive. That order is the point of two of them: a late exam must not disturb a running
 * one, and a newer choice replaces an older one.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import type { TavikExam } from '#contract/tavik';
import { ExamTab } from './exam-tab';

/**
 * Question ids are the same in each exam, but the texts carry the exam's id, so 'a-1' on the page
 * tells which exam is open.
 */
const exam = (id: string): TavikExam => ({
  id,
  title: `آزمون ${id}`,
  questions: ['1', '2', '3'].map(place => ({ id: place, text: `${id}-${place}`, choices: ['الف', 'ب'] })),
});

async function open(total: number) {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const http = TestBed.inject(HttpTestingController);
  const fixture = TestBed.createComponent(ExamTab);
  const page = fixture.nativeElement as HTMLElement;
  // `expectOne` throws unless exactly one open request matches, so this also checks that the
  // request was sent, and only once. It returns the request's body for further checks.
  const answer = async (method: string, path: RegExp, data: unknown) => {
    const sent = http.expectOne(request => request.method === method && path.test(request.urlWithParams));
    sent.flush({ success: true, data });
    await fixture.whenStable();
    return sent.request.body as unknown;
  };
  const press = async (name: string) => {
    // Takes the first button whose text contains the name. A disabled one is returned too, though
    // its click does nothing.
    const found = [...page.querySelectorAll('button')].find(({ textContent }) => textContent?.includes(name));
    if (!found) throw new Error(`No button ${name}`);
    found.click();
    await fixture.whenStable();
    return found;
  };
  const items = ['a', 'b'].slice(0, total).map(id => {
    return {
      ...exam(id),
      questionCount: 3,
      createdAtUtc: '2026-03-11T08:00:00Z',
      attemptCount: 0,
      bestScore: null,
    };
  });
  // Has to be called each time the tab asks for its list again, as after a created exam or a
  // graded attempt.
  const list = () => answer('GET', /exams\?page=/, { items, page: 1, total });
  await fixture.whenStable();
  await list();
  return { page, http, answer, press, list, text: () => page.textContent ?? '' };
}

test('takes an exam through, and an exam that comes late only joins the list', async () => {
  // A total of 11 makes two pages, though the list itself holds just two exams.
  const { page, answer, press, list, text } = await open(11);
  expect(text()).toContain('صفحه‌ی ۱ از ۲');
  await press('ساخت آزمون');
  // Exam a is opened while the request for a new exam is still unanswered.
  await press('آزمون a');
  await answer('GET', /exams\/a$/, exam('a'));
  expect(text()).toContain('هنوز به سؤال‌های ۱، ۲، ۳ جواب نداده‌ای.');
  await press('الف');
  expect(text()).not.toContain('سؤال کافی');
  // The new exam arrives now, after the first answer in a. The body shows what an untouched form
  // asks for: ten questions and no subject.
  expect(await answer('POST', /exams$/, exam('new'))).toEqual({ subject: null, questionCount: 10 });
  await list();
  // Exam a is still shown and has kept its answer to question 1.
  expect(text()).toContain('a-1');
  expect(text()).toContain('هنوز به سؤال‌های ۲، ۳ جواب نداده‌ای.');

  await press('بعدی');
  await press('ب');
  await press('بعدی');
  // The third question is unanswered, so the button is disabled and this press hands nothing in.
  expect((await press('ثبت پاسخ‌ها')).disabled).toBe(true);
  await press('ب');
  await press('ثبت پاسخ‌ها');
  // What is on its way can't be changed any more.
  expect((await press('الف')).getAttribute('aria-pressed')).toBe('false');
  // The choices made above: the first on question 1, the second on questions 2 and 3. With 1 as
  // the right index for each, two of three are right.
  const answers = [0, 1, 1].map((choiceIndex, i) => ({ questionId: String(i + 1), choiceIndex }));
  const graded = answers.map(each => ({ ...each, isCorrect: each.choiceIndex === 1, correctIndex: 1 }));
  const attempt = { attemptNumber: 1, score: 2, total: 3, answers: graded };
  expect(await answer('POST', /a\/attempts$/, attempt)).toMatchObject({ answers });
  await list();
  // The `s` flag lets the dots run across line breaks in the text.
  expect(page.querySelector('.bad')!.textContent).toMatch(/a-1.*نادرست.*پاسخ تو: الف.*پاسخ درست: ب/s);
  await press('دوباره بده');
  expect(text()).toContain('هنوز به سؤال‌های ۱، ۲، ۳ جواب نداده‌ای.');
});

test('says before the first answer that there are fewer questions than asked for', async () => {
  const { answer, press, list, text } = await open(0);
  await press('ساخت آزمون');
  await answer('POST', /exams$/, exam('new'));
  await list();
  // The form asked for 10 and the exam helper gives 3, which is what brings up the notice.
  expect(text()).toContain('این آزمون ۳ سؤال دارد؛ برای ۱۰ تا سؤال کافی نداشتم.');
});

test('of two exams opened in a row, the last one counts', async () => {
  const { http, press, answer, text } = await open(2);
  await press('آزمون a');
  // Takes hold of the first request without answering it, so it is still open when b is pressed.
  const first = http.expectOne(({ url }) => url.endsWith('/a'));
  await press('آزمون b');
  expect(first.cancelled).toBe(true);
  await answer('GET', /exams\/b$/, exam('b'));
  expect(text()).toContain('b-1');
});
