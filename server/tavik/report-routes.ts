/*
 * Serves a fresh report, saves reports, and lists, compares and opens the saved ones. Both ways of
 * making a report collect the figures first and then find words for them, with the built-in words
 * standing in when the writer refuses. Reports are saved with the units they were measured in, and
 * times are turned into hours on the way out.
 */
import type { FastifyReply } from 'fastify';
import {
  TavikAddress,
  TavikCompareQuery,
  type TavikEndpoints,
  type TavikReport,
  TavikReportQuery,
  TavikReportRequest,
  TavikReportsQuery,
} from '#contract/tavik';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import { perUser } from '../core/per-user';
import { Refusal } from '../core/refusal';
import type { Context } from '../subsystem';
import { reportWords } from './built-in/report-words';
import { writing } from './lines';
import { oneAtATime } from './one-at-a-time';
import { collectFigures, hasContent, type ReportFigures } from './report-figures';
import { findReports, listReports, refuseWhenFresh, saveReport } from './reports';
import { inHours, inSameUnits } from './times-in-hours';
import { abortWhenGone } from './abort-when-gone';
import { writerFor } from './writer-for';

export function reportRoutes(api: Api, context: Context) {
  const { sql, now } = context;
  const serve = endpoints<TavikEndpoints>(api);
  const config = { ...perUser(60).config, line: writing };

  const figuresOf = (userId: string, days: number) =>
    oneAtATime(userId, () => collectFigures(sql, userId, days, now()));

  /** The rules find words for a report when the model has none, or not today any more. */
  async function write(userId: string, figures: ReportFigures, reply: FastifyReply): Promise<TavikReport> {
    // Taken before the words are written, so the time says when the report was begun, however long
    // the model takes.
    const generatedAtUtc = now().toISOString();
    const { metrics, charts } = figures;
    // Without content no writer is asked. A Refusal, whether from choosing the writer or from its
    // writing, leads to the built-in words; any other error goes on to the caller.
    const words = hasContent(figures)
      ? await writerFor(context, userId)
          .then(writer => writer.reportWords(figures, abortWhenGone(reply)))
          .catch(error => {
            if (error instanceof Refusal) return reportWords(figures);
            throw error;
          })
      : reportWords(figures);
    return { ...words, metrics, charts, generatedAtUtc };
  }

  serve('GET /tavik/report', { query: TavikReportQuery, config }, async ({ userId, query }, reply) =>
    inHours(await write(userId, await figuresOf(userId, query.days), reply)),
  );
  serve(
    'POST /tavik/reports',
    { body: TavikReportRequest, once: 'long', config },
    async ({ userId, newId, body: { days, confirmed } }, reply) => {
      // Checked before the slow work, so that a student with a fresh report does not wait for a
      // model in vain. saveReport checks again under a lock, since another request may have saved
      // one meanwhile.
      await refuseWhenFresh(sql, userId, confirmed, now());
      const figures = await figuresOf(userId, days);
      if (!hasContent(figures)) {
        throw new Refusal(
          400,
          'Tavik.NoReportData',
          'هنوز داده‌ای برای ساخت گزارش نداری. اول یک برنامه‌ریزی یا جلسه‌ی مطالعه ثبت کن.',
        );
      }
      const report = await write(userId, figures, reply);
      // Saving is handed back as a function, after the words are ready, so no transaction is open
      // during the wait for the model.
      return async () => {
        const snapshot = await saveReport(sql, { userId, id: newId }, { days, confirmed, report }, now());
        return { snapshot: { ...snapshot, report: inHours(report) } };
      };
    },
  );
  serve('GET /tavik/reports', { query: TavikReportsQuery }, async ({ userId, query }) => ({
    items: await listReports(sql, userId, query),
  }));
  serve('GET /tavik/reports/compare', { query: TavikCompareQuery }, async ({ userId, query }) =>
    inSameUnits(await findReports(sql, userId, query.ids)),
  );
  serve('GET /tavik/reports/:id', { params: TavikAddress }, async ({ userId, params }) => {
    // findReports throws when an id is not among the student's own reports, so there is a snapshot
    // here.
    const [snapshot] = await findReports(sql, userId, [params.id]);
    return { ...snapshot!, report: inHours(snapshot!.report) };
  });
}
