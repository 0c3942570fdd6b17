import type { LandingStats } from '#contract/app';
import { toPersianDigits } from '#contract/rules/digits';

const labels = ['کتاوویی فعال', 'دقیقه مطالعه', 'نشان و دستاورد', 'امتیاز کاربران'];
export const statTones = ['blue', 'teal', 'purple', 'amber'];

export interface StatCard {
  value: string;
  label: string;
}

/** The figures about all students: dashes as long as one is missing, and no rating until the stores have one. */
export function landingStatCards(stats: LandingStats | null): StatCard[] {
  const { learners, studyMinutes, achievements, rating } = stats ?? ({} as Partial<LandingStats>);
  const numbers = [learners, studyMinutes, achievements, rating];
  const complete = numbers.every(number => typeof number === 'number' && Number.isFinite(number));
  const cards = labels.map((label, index) => {
    const number = numbers[index]!;
    if (!complete) return { label, value: '—' };
    return {
      label,
      value: index < 3 ? moreThan(number) : toPersianDigits(oneDecimal(number)),
    };
  });
  return complete && !rating ? cards.slice(0, -1) : cards;
}

export const moreThan = (number: number) => toPersianDigits(`${number.toLocaleString('en-US')}+`);

/** A value exactly halfway goes up, which `toFixed` alone misses for 4.35. */
const oneDecimal = (number: number) => (Math.round(Number((number * 10).toPrecision(12))) / 10).toFixed(1);
