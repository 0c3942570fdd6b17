/*
 * Prepares what the card shows of a user: a name that is never empty, chips for the filled fields,
 * the month of joining and links to social networks. Each is a computed signal over `user`, which
 * may be null while nothing is known yet, so each has a fallback for that. Apart from whether the
 * bio is unfolded, the card keeps no state; editing, following and opening lists leave it as
 * outputs for the parent to carry out.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { ProfileFields } from '#contract/identity';
import type { FollowStatus, ProfilePresets } from '#contract/profile';
import { normaliseSocialLink, safeHttpUrl, type SocialNetwork } from '#contract/rules/social-link';
import { formatJalaliMonth } from '#app/shared/persian/dates';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';

/** What the card shows of a user: the student's own record, or what another's profile tells. */
export interface ProfileIdentity extends Partial<ProfileFields> {
  fullName?: string;
  firstName?: string;
  lastName?: string;
  username?: string | null;
  avatarUrl?: string | null;
  avatarPreset?: string | null;
  createdAt?: string;
}

export interface FollowCounts {
  followers: number;
  following: number;
}

/**
 * In UTF-16 units, as `length` counts them. A bio of exactly 140 is not long yet.
 */
const LONG_BIO = 140;

/**
 * The order here is the order of the chips. `as const` keeps each `field` a literal, so that
 * `user()?.[field]` is checked against the profile's own fields.
 */
const chipFields = [
  { field: 'grade', icon: 'lesson' },
  { field: 'field', icon: 'book' },
  { field: 'school', icon: 'home' },
  { field: 'city', icon: 'map' },
  { field: 'targetGoal', icon: 'target' },
] as const;

/**
 * `satisfies` checks each field and network name without widening them, so a misspelt one fails to
 * compile.
 */
const networks = [
  { field: 'instagramUrl', network: 'instagram', label: 'اینستاگرام', icon: 'camera' },
  { field: 'telegramUrl', network: 'telegram', label: 'تلگرام', icon: 'chat' },
  { field: 'youtubeUrl', network: 'youtube', label: 'یوتیوب', icon: 'play' },
  { field: 'websiteUrl', network: 'website', label: 'وب‌سایت', icon: 'link' },
] as const satisfies { field: keyof ProfileFields; network: SocialNetwork; label: string; icon: string }[];

/** Whose profile this is. Its owner can change it there, others can follow. */
@Component({
  selector: 'profile-identity-card',
  imports: [Fa, Icon, NgTemplateOutlet, ProfileAvatar, RouterLink, UiButton],
  templateUrl: './profile-identity-card.html',
  styleUrls: ['../card-link.css', './profile-identity-card.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card' },
})
export class ProfileIdentityCard {
  readonly user = input<ProfileIdentity | null>(null);
  readonly presets = input<ProfilePresets | null>(null);
  readonly level = input<number | null>(null);
  readonly counts = input<FollowCounts | null>(null);
  readonly countsFailed = input(false);
  /** The card is not on the student's own page. */
  readonly viewer = input(false);
  /** On such a page, the profile is the viewer's own nevertheless. */
  readonly isSelf = input(false);
  readonly followStatus = input<FollowStatus>('None');
  readonly followBusy = input(false);
  /** The lists of followers may not be opened. */
  readonly locked = input(false);
  readonly edit = output<'info' | 'username'>();
  readonly editLook = output();
  readonly open = output<'followers' | 'following'>();
  readonly retryCounts = output();
  readonly follow = output();
  readonly unfollow = output();
  readonly openMine = output();

  protected readonly bioOpen = signal(false);
  protected readonly isLongBio = computed(() => (this.user()?.bio ?? '').length > LONG_BIO);
  protected readonly fullName = computed(() => {
    // The defaults stand in for undefined only.
    const { fullName, firstName = '', lastName = '' } = this.user() ?? {};
    // `||` and not `??`, so that an empty full name falls through to the parts as well. With only
    // a last name, the join starts with a space, which `trim` takes off; with neither part it
    // leaves '' and the general name is used.
    return fullName || `${firstName} ${lastName}`.trim() || 'کاربر کتاوو';
  });
  protected readonly avatars = computed(() => this.presets()?.avatars ?? []);
  /**
   * Missing, null and empty fields all drop out here, so a chip always has a text.
   */
  protected readonly chips = computed(() =>
    chipFields
      .map(({ field, icon }) => ({ field, icon, text: this.user()?.[field] }))
      .filter(({ text }) => text),
  );
  protected readonly joined = computed(() => {
    const { createdAt } = this.user() ?? {};
    return createdAt ? `عضو از ${formatJalaliMonth(createdAt)}` : '';
  });
  /**
   * A network without a usable address gives an empty array, which `flatMap` removes, so there is
   * no entry without a link.
   */
  protected readonly socials = computed(() =>
    networks.flatMap(({ field, network, label, icon }) => {
      // The check comes last, on the normalised address, so the value that was checked is the very
      // one that becomes `href`. Checking what the user typed instead would say nothing about the
      // result.
      const href = safeHttpUrl(normaliseSocialLink(network, this.user()?.[field] ?? ''));
      return href ? [{ label, icon, href }] : [];
    }),
  );
}
