import { Pipe, type PipeTransform } from '@angular/core';
import { toPersianDigits } from '#contract/rules/digits';

/** Writes any value in Persian digits. */
@Pipe({ name: 'fa' })
export class Fa implements PipeTransform {
  transform = (value: unknown): string => (value == null ? '' : toPersianDigits(value));
}
