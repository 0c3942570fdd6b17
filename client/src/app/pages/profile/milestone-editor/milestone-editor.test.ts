import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import type { MilestoneRecord, MilestoneRequest } from '#contract/profile';
import { ProfileService } from '#app/core/profile/profile-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { sara } from '#app/core/session/testing/session-fixture';
import { MilestoneEditor } from './milestone-editor';

beforeEach(() => localStorage.clear());

it('stays open for what was changed while it was being saved, which belongs to the same moment', async () => {
  const sent: { title: string; id?: string; reply: Subject<MilestoneRecord> }[] = [];
  const send = ({ title }: MilestoneRequest, id?: string) => {
    sent.push({ title, ...(id && { id }), reply: new Subject() });
    return sent.at(-1)!.reply;
  };
  const profiles = {
    createMilestone: (body: MilestoneRequest) => send(body),
    updateMilestone: (id: string, body: MilestoneRequest) => send(body, id),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: ProfileService, useValue: profiles },
      { provide: AuthSessionService, useValue: { user: signal(sara) } },
    ],
  });
  const fixture = TestBed.createComponent(MilestoneEditor);
  const told: string[] = [];
  fixture.componentInstance.saved.subscribe(({ title }) => told.push(title));
  fixture.componentInstance.closed.subscribe(() => told.push('closed'));
  await fixture.whenStable();
  const type = async (text: string) => {
    const field = document.querySelector<HTMLInputElement>('#ms-title')!;
    field.value = text;
    field.dispatchEvent(new Event('input'));
    await fixture.whenStable();
  };
  const save = () => document.querySelector('#milestone-form')!.dispatchEvent(new Event('submit'));
  const answer = async () => {
    const { title, reply } = sent.at(-1)!;
    reply.next({ id: '1', title, occurredOn: '2026-01-01' } as MilestoneRecord);
    reply.complete();
    await fixture.whenStable();
  };

  await type('تراز ۶۸۰۰');
  save();
  await type('تراز ۶۸۵۰');
  await answer();
  expect(told).toEqual(['تراز ۶۸۰۰']);

  save();
  await answer();
  expect(told).toEqual(['تراز ۶۸۰۰', 'تراز ۶۸۵۰', 'closed']);
  expect(sent[1]!.id).toBe('1');
});
