import type { TavikReport, TavikSnapshot, TavikSnapshotSummary } from '#contract/tavik';
import { DAY_MS } from '#contract/rules/tehran-day';
import type { Query, Sql } from '../core/database';
import type { OwnedId } from '../core/owned-id';
import { Refusal } from '../core/refusal';

const notFound = () => new Refusal(404, 'Tavik.ReportNotFound', 'این گزارش پیدا نشد.');

interface Row {
  id: string;
  days: number;
  report: TavikReport;
  generatedAt: Date;
}

const snapshotOf = ({ generatedAt, ...row }: Row): TavikSnapshot => ({
  generatedAtUtc: generatedAt.toISOString(),
  ...row,
});

const columns = (sql: Query) => sql`id, days, report, generated_at`;

/** Saved reports are points on a line, a day or more apart unless the student has confirmed. */
export async function refuseWhenFresh(sql: Query, userId: string, confirmed: boolean, now: Date) {
  if (confirmed) return;
  const [fresh] = await sql`
    select from tavik.reports
    where user_id = ${userId} and generated_at > ${new Date(now.getTime() - DAY_MS)} limit 1`;
  if (fresh) {
    throw new Refusal(409, 'Tavik.ReportFresh', 'آخرین گزارشت کمتر از یک روز پیش ذخیره شده است.');
  }
}

export async function saveReport(
  sql: Sql,
  { userId, id }: OwnedId,
  { days, confirmed, report }: { days: number; confirmed: boolean; report: TavikReport },
  now: Date,
): Promise<TavikSnapshot> {
  return sql.begin(async tx => {
    // Two requests at once must not both find the last report old enough.
    await tx`select pg_advisory_xact_lock(hashtextextended(${`tavik.reports ${userId}`}, 0))`;
    await refuseWhenFresh(tx, userId, confirmed, now);
    const [row] = await tx<[Row]>`
      insert into tavik.reports (id, user_id, days, report, generated_at)
      values (${id}, ${userId}, ${days}, ${tx.json(report)}, ${report.generatedAtUtc}) returning ${columns(tx)}`;
    return snapshotOf(row);
  });
}

export async function listReports(
  sql: Query,
  userId: string,
  { page, pageSize }: { page: number; pageSize: number },
): Promise<TavikSnapshotSummary[]> {
  const rows = await sql<(Omit<Row, 'report'> & { headline: string })[]>`
    select id, days, report ->> 'headline' as headline, generated_at from tavik.reports
    where user_id = ${userId} order by number desc limit ${pageSize} offset ${(page - 1) * pageSize}`;
  return rows.map(({ generatedAt, ...row }) => ({ generatedAtUtc: generatedAt.toISOString(), ...row }));
}

/** In the order in which they are asked for. */
export async function findReports(sql: Query, userId: string, ids: string[]): Promise<TavikSnapshot[]> {
  const rows = await sql<Row[]>`
    select ${columns(sql)} from tavik.reports where user_id = ${userId} and id = any(${ids})`;
  const found = new Map(rows.map(row => [row.id, snapshotOf(row)]));
  return ids.map(id => {
    const snapshot = found.get(id);
    if (!snapshot) throw notFound();
    return snapshot;
  });
}
