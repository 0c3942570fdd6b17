import * as z from 'zod';

/** The longest message to the coach, in UTF-16 units. */
export const MAX_CHAT_MESSAGE = 1000;
/** So many earlier messages go along with a question. */
export const MAX_CHAT_HISTORY = 12;
/** The longest answer; as history it comes back. */
export const MAX_CHAT_REPLY = 20_000;

export interface TavikStatus {
  /** Whether the coach is open to students. */
  launched: boolean;
}

/** One number of a report. */
export interface TavikMetric {
  /** The same in every report, so that reports can be compared. */
  key: string;
  label: string;
  value: number;
  unit: string;
  /** Against the period before, in percent. Null where there is nothing to compare with. */
  delta: number | null;
}

export interface TavikChartPoint {
  /** Unique within the chart. */
  label: string;
  value: number;
}

export interface TavikChart {
  key: string;
  type: 'donut' | 'line' | 'bars';
  title: string;
  caption?: string;
  series: TavikChartPoint[];
}

export interface TavikSection {
  key: string;
  title: string;
  body: string;
  tone: 'good' | 'warn' | 'info';
}

/** What the past days of study look like. */
export interface TavikReport {
  headline: string;
  summary: string;
  metrics: TavikMetric[];
  charts: TavikChart[];
  sections: TavikSection[];
  suggestions: string[];
  generatedAtUtc: string;
}

/** A saved report. */
export interface TavikSnapshot {
  id: string;
  days: number;
  generatedAtUtc: string;
  report: TavikReport;
}

export interface TavikSnapshotSummary extends Omit<TavikSnapshot, 'report'> {
  headline: string;
}

export interface TavikExamSummary {
  id: string;
  title: string;
  questionCount: number;
  createdAtUtc: string;
  attemptCount: number;
  /** Correct answers of the best attempt; null before the first. */
  bestScore: number | null;
}

export interface TavikExamPage {
  items: TavikExamSummary[];
  /** From 1 on. */
  page: number;
  total: number;
}

export interface TavikQuestion {
  id: string;
  text: string;
  choices: string[];
}

export interface TavikExam {
  id: string;
  title: string;
  questions: TavikQuestion[];
}

export interface TavikAnswer {
  questionId: string;
  /** From 0 on. */
  choiceIndex: number;
}

export interface TavikGradedAnswer extends TavikAnswer {
  isCorrect: boolean;
  correctIndex: number;
  explanation?: string;
}

export interface TavikExamAttempt {
  attemptNumber: number;
  score: number;
  total: number;
  answers: TavikGradedAnswer[];
}

export const suggestionCategories = [
  'start',
  'plan',
  'explain',
  'test',
  'review',
  'motivation',
  'report',
  'other',
] as const;
export const suggestionSources = ['pinned', 'library', 'ai'] as const;

/** A first question that the chat offers. */
export interface TavikSuggestion {
  id: string;
  text: string;
  category: (typeof suggestionCategories)[number];
  source: (typeof suggestionSources)[number];
}

export const TavikChatTurn = z.object({
  role: z.enum(['user', 'assistant']),
  content: z.string().max(MAX_CHAT_REPLY),
});
export type TavikChatTurn = z.infer<typeof TavikChatTurn>;

/** What is wrong with a message is said with a code of its own. */
export const TavikChatRequest = z.object({
  message: z.string(),
  history: z.array(TavikChatTurn).max(MAX_CHAT_HISTORY).default([]),
  suggestionId: z.string().max(100).optional(),
});
export type TavikChatRequest = z.input<typeof TavikChatRequest>;

export interface TavikChatReply {
  /** Markdown with formulas in TeX. */
  reply: string;
  /** At most three. */
  followUps: string[];
}

const page = z.coerce.number().int().min(1).max(100_000).default(1);
const pageSize = z.coerce.number().int().min(1).max(50);

export const MIN_EXAM_QUESTIONS = 5;
export const MAX_EXAM_QUESTIONS = 20;
export const MAX_EXAM_SUBJECT = 60;

export const TavikExamRequest = z.object({
  /** Null lets the server choose. */
  subject: z.string().trim().max(MAX_EXAM_SUBJECT, 'موضوع خیلی بلند است.').nullish(),
  questionCount: z.number().int().min(MIN_EXAM_QUESTIONS).max(MAX_EXAM_QUESTIONS),
});
export type TavikExamRequest = z.input<typeof TavikExamRequest>;

export const TavikExamQuery = z.object({ page, pageSize: pageSize.default(10) });
export const TavikAddress = z.object({ id: z.uuid() });

export const TavikAttemptRequest = z.object({
  /** One for each question. */
  answers: z
    .array(z.object({ questionId: z.string().max(40), choiceIndex: z.number().int().min(0) }))
    .max(MAX_EXAM_QUESTIONS),
  durationSeconds: z.number().int().min(0).max(2_000_000_000),
});
export type TavikAttemptRequest = z.input<typeof TavikAttemptRequest>;

const reportDays = z.number().int().min(1).max(366);

export const TavikReportQuery = z.object({ days: z.coerce.number().pipe(reportDays).default(30) });
export const TavikReportRequest = z.object({
  days: reportDays,
  /** The last report may be less than a day old. */
  confirmed: z.boolean().default(false),
});
export type TavikReportRequest = z.input<typeof TavikReportRequest>;
export const TavikReportsQuery = z.object({ page, pageSize: pageSize.default(20) });
export const TavikCompareQuery = z.object({
  ids: z.preprocess(ids => [ids ?? []].flat(), z.array(z.uuid()).min(2).max(12)),
});

export interface TavikEndpoints {
  'GET /tavik/status': { reply: TavikStatus };
  'GET /tavik/suggestions': { reply: TavikSuggestion[] };
  'POST /tavik/chat': { body: TavikChatRequest; reply: TavikChatReply };
  /** Written now. */
  'GET /tavik/report': { query: { days?: number }; reply: TavikReport };
  /** Writes and saves one. */
  'POST /tavik/reports': { body: TavikReportRequest; reply: { snapshot: TavikSnapshot } };
  /** The newest first. */
  'GET /tavik/reports': {
    query: { page?: number; pageSize?: number };
    reply: { items: TavikSnapshotSummary[] };
  };
  /** In the order in which they are asked for. */
  'GET /tavik/reports/compare': { query: { ids: string[] }; reply: TavikSnapshot[] };
  'GET /tavik/reports/:id': { reply: TavikSnapshot };
  'POST /tavik/exams': { body: TavikExamRequest; reply: TavikExam };
  /** The newest first. */
  'GET /tavik/exams': { query: { page?: number; pageSize?: number }; reply: TavikExamPage };
  'GET /tavik/exams/:id': { reply: TavikExam };
  'POST /tavik/exams/:id/attempts': { body: TavikAttemptRequest; reply: TavikExamAttempt };
}
