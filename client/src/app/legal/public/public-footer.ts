/*
 * Hands the footer's template its two fixed values, the maker from operator.json and the current
 * Jalali year.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Fa } from '#app/shared/persian/fa';
import { currentJalaliYear } from '#app/shared/persian/jalali';
import { maker } from './operator-links';

/** Stands below the pages that a visitor opens without signing in. */
@Component({
  selector: 'app-public-footer',
  imports: [Fa, RouterLink],
  templateUrl: './public-footer.html',
  styleUrl: './public-footer.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PublicFooter {
  protected readonly maker = maker;
  /**
   * Read once on creation, so a footer left open over the new year keeps the old one.
   */
  protected readonly year = currentJalaliYear();
}
