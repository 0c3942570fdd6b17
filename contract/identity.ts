import * as z from 'zod';
import { toLatinDigits } from './rules/digits';

export const Credentials = z.object({
  phone: z
    .string()
    .transform(toLatinDigits)
    .pipe(z.string().regex(/^09\d{9}$/, 'شماره موبایل ۱۱ رقم دارد و با ۰۹ شروع می‌شود.')),
  password: z.string().min(8, 'رمز عبور دست‌کم ۸ نویسه دارد.').max(100, 'رمز عبور خیلی بلند است.'),
});
export type Credentials = z.infer<typeof Credentials>;

export const Registration = Credentials.extend({
  firstName: z.string().trim().min(1, 'نام را بنویسید.').max(50, 'نام خیلی بلند است.'),
  lastName: z.string().trim().min(1, 'نام خانوادگی را بنویسید.').max(50, 'نام خانوادگی خیلی بلند است.'),
});
export type Registration = z.infer<typeof Registration>;

export interface User {
  id: string;
  firstName: string;
  lastName: string;
}

export interface Session {
  accessToken: string;
  /** In seconds, as the clocks of phones are often wrong. */
  expiresIn: number;
  user: User;
}
