import type {
  TavikAttemptRequest,
  TavikExam,
  TavikExamAttempt,
  TavikExamPage,
  TavikExamSummary,
} from '#contract/tavik';
import type { Query, Sql } from '../core/database';
import type { OwnedId } from '../core/owned-id';
import { Refusal } from '../core/refusal';
import type { AskedBefore, Exam, ExamQuestion } from './exam-question';

const notFound = () => new Refusal(404, 'Tavik.ExamNotFound', 'این آزمون پیدا نشد.');

/** A question is known by its place in the exam. */
const idAt = (place: number) => String(place + 1);

const withoutAnswers = (id: string, { title, questions }: Exam): TavikExam => ({
  id,
  title,
  questions: questions.map(({ text, choices }, place) => ({ id: idAt(place), text, choices })),
});

export async function addExam(
  sql: Query,
  { userId, id }: OwnedId,
  exam: Exam,
  now: Date,
): Promise<TavikExam> {
  const { title, questions } = exam;
  await sql`
    insert into tavik.exams (id, user_id, title, questions, question_count, created_at)
    values (${id}, ${userId}, ${title}, ${sql.json(questions)}, ${questions.length}, ${now})`;
  return withoutAnswers(id, exam);
}

/** So many exams back, no question is repeated while there are others. */
const REMEMBERED_EXAMS = 20;

export async function findAskedBefore(sql: Query, userId: string): Promise<AskedBefore> {
  const asked = await sql<{ text: string; exam: number }[]>`
    select question->>'text' as text, max(number) as exam
    from (
      select number, questions from tavik.exams
      where user_id = ${userId} order by number desc limit ${REMEMBERED_EXAMS}
    ) latest, jsonb_array_elements(questions) question
    group by 1`;
  return new Map(asked.map(({ text, exam }) => [text, exam]));
}

export async function listExams(
  sql: Query,
  userId: string,
  { page, pageSize }: { page: number; pageSize: number },
): Promise<TavikExamPage> {
  const [items, [{ total }]] = await Promise.all([
    sql<(Omit<TavikExamSummary, 'createdAtUtc'> & { createdAt: Date })[]>`
      select id, title, question_count, created_at, attempt_count, best_score from tavik.exams
      where user_id = ${userId} order by number desc limit ${pageSize} offset ${(page - 1) * pageSize}`,
    sql<[{ total: number }]>`select count(*) as total from tavik.exams where user_id = ${userId}`,
  ]);
  return {
    items: items.map(({ createdAt, ...exam }) => ({ createdAtUtc: createdAt.toISOString(), ...exam })),
    page,
    total,
  };
}

export async function findExam(sql: Query, { userId, id }: OwnedId): Promise<TavikExam> {
  const [exam] = await sql<Exam[]>`
    select title, questions from tavik.exams where id = ${id} and user_id = ${userId}`;
  if (!exam) throw notFound();
  return withoutAnswers(id, exam);
}

/** Grades the answers, which must be one for each question, and keeps them. */
export async function addAttempt(
  sql: Sql,
  { userId, examId }: { userId: string; examId: string },
  { answers, durationSeconds }: TavikAttemptRequest,
  now: Date,
): Promise<TavikExamAttempt> {
  return sql.begin(async tx => {
    const [exam] = await tx<{ questions: ExamQuestion[]; attemptCount: number }[]>`
      select questions, attempt_count from tavik.exams
      where id = ${examId} and user_id = ${userId} for update`; // so that each attempt gets a number of its own
    if (!exam) throw notFound();
    const chosen = new Map(answers.map(({ questionId, choiceIndex }) => [questionId, choiceIndex]));
    const graded = exam.questions.map(({ choices, correctIndex, explanation }, place) => {
      const choiceIndex = chosen.get(idAt(place));
      if (choiceIndex === undefined || choiceIndex >= choices.length) throw incomplete();
      return {
        questionId: idAt(place),
        choiceIndex,
        isCorrect: choiceIndex === correctIndex,
        correctIndex,
        ...(explanation && { explanation }),
      };
    });
    if (answers.length !== graded.length) throw incomplete();

    const score = graded.filter(({ isCorrect }) => isCorrect).length;
    const attemptNumber = exam.attemptCount + 1;
    await tx`
      update tavik.exams set attempt_count = ${attemptNumber}, best_score = greatest(best_score, ${score})
      where id = ${examId}`;
    const choices = graded.map(({ choiceIndex }) => choiceIndex);
    await tx`
      insert into tavik.attempts (exam_id, number, choices, score, duration_seconds, created_at)
      values (${examId}, ${attemptNumber}, ${choices}, ${score}, ${durationSeconds}, ${now})`;
    return { attemptNumber, score, total: graded.length, answers: graded };
  });
}

const incomplete = () =>
  new Refusal(400, 'Tavik.AnswersInvalid', 'پاسخ‌ها کامل نیست. به هر سؤال یک جواب بده و دوباره بفرست.');
