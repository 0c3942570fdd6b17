export interface ShareLinkRequest {
  title: string;
  /** Without the link. */
  text: string;
  url: string;
}

export interface ShareTarget {
  id: 'telegram' | 'whatsapp' | 'email' | 'sms' | 'x' | 'linkedin';
  label: string;
  icon: string;
  href: string;
  /** A page on the web, not an app of the device. */
  external: boolean;
}

/** Ready-made links that pass a link on through others' services. */
export function shareTargets(request: ShareLinkRequest, onIos = false): ShareTarget[] {
  const [title, text, url] = [request.title, request.text, request.url].map(encode) as [
    string,
    string,
    string,
  ];
  const message = encode(`${request.text}\n${request.url}`);
  const bodySign = onIos ? '&' : '?'; // iPhones take no question mark there
  return [
    {
      id: 'telegram',
      label: 'تلگرام',
      icon: 'telegram',
      href: `https://t.me/share/url?url=${url}&text=${text}`,
      external: true,
    },
    {
      id: 'whatsapp',
      label: 'واتساپ',
      icon: 'whatsapp',
      href: `https://wa.me/?text=${message}`,
      external: true,
    },
    {
      id: 'email',
      label: 'ایمیل',
      icon: 'mail',
      href: `mailto:?subject=${title}&body=${message}`,
      external: false,
    },
    { id: 'sms', label: 'پیامک', icon: 'chat', href: `sms:${bodySign}body=${message}`, external: false },
    {
      id: 'x',
      label: 'ایکس',
      icon: 'x',
      href: `https://x.com/intent/post?text=${text}&url=${url}`,
      external: true,
    },
    {
      id: 'linkedin',
      label: 'لینکدین',
      icon: 'linkedin',
      href: `https://www.linkedin.com/sharing/share-offsite/?url=${url}`,
      external: true,
    },
  ];
}

/** Half an emoji, as cutting a text may leave it, cannot be encoded. */
const encode = (text: string) => encodeURIComponent(text.replace(/\p{Surrogate}/gu, ''));
