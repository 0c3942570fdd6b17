/*
 * Lets a simulated student write, save, reopen and reload in random order on a line that loses
 * requests and answers, and checks that nothing is stored twice. `Writing` drives one form and
 * passes its requests to `MemoryServer`, which outlives a reload as the real one would. After each
 * save the app's word is compared with what the server holds; duplicates are looked for once all
 * steps are done.
 */
import { HttpTestingController, type TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import { expect, it } from 'vitest';
import type { KnowledgeEndpoints, KnowledgeNote, NoteRequest } from '#contract/knowledge';
import { serverApi } from '#app/core/api/server-api';
import { pause, startApp, success } from '#app/core/session/testing/session-fixture';
import { Draft } from './draft';
import { RecordDraft } from './record-draft';

type Text = Pick<NoteRequest, 'title' | 'content'>;

/** What becomes of a request. */
const deliveries = ['answered', 'answer lost', 'never arrived'] as const;
type Delivery = (typeof deliveries)[number];

/** Keeps its answers by the keys of the requests. */
class MemoryServer {
  readonly notes: KnowledgeNote[] = [];
  private readonly answers = new Map<string, KnowledgeNote>();

  /**
   * A repeated PUT writes the same note again. A POST makes a note only if its key and body have
   * not come together before; otherwise the first answer is given again.
   */
  handle({ request }: TestRequest): KnowledgeNote {
    const body = request.body as Text;
    if (request.method === 'PUT') {
      return Object.assign(
        this.notes.find(({ id }) => request.url.endsWith(`/${id}`))!,
        body,
      );
    }
    // The body is part of it, so a known key with a changed text would make a second note and be
    // noticed.
    const asked = `${request.headers.get('Idempotency-Key')} ${JSON.stringify(body)}`;
    if (!this.answers.has(asked)) {
      this.notes.push({ id: `n${this.notes.length}`, ...body } as KnowledgeNote);
      // A copy, as a later PUT changes the note in place and the old answer must stay as it was.
      this.answers.set(asked, { ...this.notes.at(-1)! });
    }
    return this.answers.get(asked)!;
  }
}

class NoteDraft extends RecordDraft<Text, KnowledgeNote> {
  /**
   * The title alone tells notes apart. If "title 1" was sent without content and its answer lost,
   * saving it with content first repeats the old body under the old key, and so can't make a
   * second note.
   */
  protected override isSame(tried: Text, now: Text): boolean {
    return tried.title === now.title;
  }
}

const blank: Text = { title: '', content: '' };
const forms = {
  /** Where each text is an entry of its own. */
  list: () => {
    const [ask, draft] = [serverApi<KnowledgeEndpoints>(), new Draft('entry', blank)];
    const save = (done: () => void) =>
      draft.save((body, newId) => ask('POST /knowledge/notes', { body, newId }), { done });
    return { draft, save };
  },
  /** Where one writes on at the same note. */
  editor: () => {
    const [ask, draft] = [serverApi<KnowledgeEndpoints>(), new NoteDraft('note', blank, null)];
    const save = (done: () => void) =>
      draft.saveRecord(
        (body, note, newId) =>
          note
            ? ask('PUT /knowledge/notes/:id', { path: { id: note.id }, body })
            : ask('POST /knowledge/notes', { body, newId }),
        { done },
      );
    return { draft, save };
  },
};

/** A student who writes into one form on a bad line, and keeps book of what the app said. */
class Writing {
  readonly server = new MemoryServer();
  private form!: ReturnType<(typeof forms)[keyof typeof forms]>;
  /**
   * Goes into each text, so that two equal ones on the server can only come from one being stored
   * twice.
   */
  private count = 0;

  constructor(private readonly kind: keyof typeof forms) {}

  /**
   * Must run before any other step, as there is no form until then.
   */
  async reload() {
    await startApp().begin();
    await this.reopen();
  }

  async reopen() {
    this.form = TestBed.runInInjectionContext<typeof this.form>(forms[this.kind]);
    await pause(0);
  }

  write() {
    this.form.draft.edit({ title: `title ${++this.count}`, content: '' });
  }

  /**
   * Leaves the title as it is: for the list this is another entry, for the editor the same note.
   */
  writeOn() {
    this.form.draft.edit({ content: `content ${++this.count}` });
  }

  async save(deliveries: Delivery[], isWrittenOn = false) {
    // Read before saving, since the form may be empty or written on afterwards.
    const text = this.form.draft.value();
    if (!text.title) return;
    let isTold = false;
    this.form.save(() => (isTold = true));
    if (isWrittenOn) this.writeOn();
    // One save may lead to several requests, as a repeated POST and then a PUT. The last turn
    // always answers, and the loop ends early when nothing is open.
    for (const delivery of [...deliveries, 'answered'] as const) {
      const [request] = TestBed.inject(HttpTestingController).match(() => true);
      if (!request) break;
      // To the app a lost answer and a lost request look the same; only the server knows whether
      // the note was made.
      const note = delivery !== 'never arrived' && this.server.handle(request);
      if (note && delivery === 'answered') request.flush(success(note));
      else request.error(new ProgressEvent('error'));
    }
    // Once told that it is saved, the student must find title and content on the server; until
    // then the title must still be in the form.
    if (isTold) expect(this.server.notes).toContainEqual(expect.objectContaining(text));
    else expect(this.form.draft.value().title).toBe(text.title);
  }

  expectEverythingOnce() {
    // In the editor a title may occur only once, whatever its content; in the list only the same
    // title with the same content is a duplicate.
    const texts = this.server.notes.map(({ title, content }) =>
      this.kind === 'list' ? `${title} ${content}` : title,
    );
    expect(texts).toEqual([...new Set(texts)]);
  }
}

/**
 * fast-check prints a failing run by `toString`, so the steps are given readable names.
 */
const step = (name: string, take: (writing: Writing) => unknown) =>
  fc.constant(Object.assign((writing: Writing) => take(writing), { toString: () => name }));
const saved = fc
  .tuple(fc.array(fc.constantFrom(...deliveries), { maxLength: 2 }), fc.boolean())
  .map(([deliveries, isWrittenOn]) =>
    Object.assign((writing: Writing) => writing.save(deliveries, isWrittenOn), {
      toString: () => `save (${deliveries.join(', ')})${isWrittenOn ? ' and write on' : ''}`,
    }),
  );
const steps = fc.array(
  fc.oneof(
    { weight: 3, arbitrary: saved },
    step('write', writing => writing.write()),
    step('write on', writing => writing.writeOn()),
    step('open the form anew', writing => writing.reopen()),
    step('reload', writing => writing.reload()),
  ),
  { maxLength: 15 },
);

it.each(['list', 'editor'] as const)('what is written into a %s at random is stored once', async kind => {
  // The fixed seed gives the same 30 runs each time, so a failure can be repeated.
  await fc.assert(
    fc.asyncProperty(steps, async steps => {
      // All runs share one test, so what the run before has kept must be cleared here.
      localStorage.clear();
      const writing = new Writing(kind);
      await writing.reload();
      for (const step of steps) await step(writing);
      writing.expectEverythingOnce();
    }),
    { numRuns: 30, seed: 1 },
  );
});
