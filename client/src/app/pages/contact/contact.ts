/*
 * Lists the ways to reach whoever runs the app and copies a value on request. The rows are built
 * once from contactInfo, with the address held apart from them. A copy either marks its row for a
 * moment and announces success, or marks nothing and announces that the text must be copied by
 * hand.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { copyText } from '#app/core/copy-text';
import { temporary } from '#app/core/temporary';
import { contactInfo } from '#app/legal/public/contact-info';
import { company, maker } from '#app/legal/public/operator-links';
import { contactPage } from '#contract/rules/pages/contact';
import { setPageTags } from '#app/legal/public/page-tags';
import { PublicFooter } from '#app/legal/public/public-footer';
import { PublicHeader } from '#app/legal/public/public-header';
import { SocialLinks } from '#app/legal/public/social-links';
import { socialHandle, socialLinks } from '#app/legal/public/social-networks';
import { Fa } from '#app/shared/persian/fa';
import { Icon } from '#app/shared/widgets/icon/icon';

/**
 * How long a button says that its value was copied.
 */
const MARK_MS = 1800;

interface ContactItem {
  /**
   * Names the row in the copied signal, so it has to differ between rows.
   */
  key: string;
  label: string;
  value: string;
  icon: string;
  /** What a tap on the value opens. */
  href: string | null;
  /**
   * Addresses for mail, phone numbers and postal codes run left to right even within Persian text.
   */
  ltr: boolean;
}

/** How whoever runs the app can be reached. */
@Component({
  selector: 'app-contact',
  imports: [Fa, Icon, NgTemplateOutlet, PublicFooter, PublicHeader, SocialLinks],
  templateUrl: './contact.html',
  styleUrl: './contact.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Contact {
  protected readonly info = contactItems();
  /**
   * Not part of info, so the filter for empty values does not apply to it.
   */
  protected readonly address: ContactItem = {
    key: 'address',
    label: 'نشانی',
    value: contactInfo.address,
    icon: 'map',
    href: null,
    ltr: false,
  };
  protected readonly handle = socialHandle;
  protected readonly networks = socialLinks;
  protected readonly maker = maker;
  protected readonly company = company;

  /** Whose button says that it was copied. */
  protected readonly copied = temporary<string | null>(null, MARK_MS);
  protected readonly announcement = signal('');

  constructor() {
    setPageTags(contactPage);
  }

  protected async copy({ key, label, value }: ContactItem) {
    // Leaves before the mark is shown, so a row never claims a copy that failed.
    if (!(await copyText(value))) {
      return this.announcement.set('کپی نشد. متن را انتخاب کن و خودت کپی کن.');
    }
    this.copied.show(key);
    this.announcement.set(`${label} کپی شد`);
  }
}

/**
 * Rows with an empty value are dropped at the end: without a mobile number, the mobile row and its
 * tel link are gone. The others keep their order.
 */
function contactItems(): ContactItem[] {
  const { email, phone, mobile, postalCode } = contactInfo;
  return [
    { key: 'email', label: 'پست الکترونیکی', value: email, icon: 'mail', href: `mailto:${email}`, ltr: true },
    { key: 'phone', label: 'تلفن ثابت', value: phone, icon: 'phone', href: `tel:${phone}`, ltr: true },
    { key: 'mobile', label: 'تلفن همراه', value: mobile, icon: 'phone', href: `tel:${mobile}`, ltr: true },
    { key: 'postal', label: 'کد پستی', value: postalCode, icon: 'mail', href: null, ltr: true },
  ].filter(({ value }) => value);
}
