/*
 * Decides whether a message tells of a danger to life or body. `plain` brings the message to one
 * spelling, and `words` sends its lists through the same `heard`, so that both meet in the same
 * letters. `near` pairs the lists, and the pairs are joined into a few large expressions when the
 * module loads. isInDanger removes harmless phrases, then looks for danger, and last for unclear
 * phrases, which count only where no study word is left. List entries must not hold what `plain`
 * takes out of a message, such as punctuation or zero-width non-joiners, or they can't match.
 */
import { searchableText } from '#contract/rules/persian-text';
import { fromLatinLetters } from './latin-letters';

/** Letters that sound alike become one, and repeated ones too: nobody in need types with care. */
const heard = (text: string) =>
  text
    .replace(/آ/g, 'ا')
    .replace(/[صث]/g, 'س')
    .replace(/ط/g, 'ت')
    .replace(/[ذضظ]/g, 'ز')
    .replace(/غ/g, 'ق')
    .replace(/ح/g, 'ه')
    .replace(/خوا/g, 'خا')
    .replace(/خاه(?=[مدی])/g, 'خا')
    .replace(/(\p{L})\1+/gu, '$1');

const plain = (text: string) =>
  heard(fromLatinLetters(searchableText(text.replaceAll('\u200C', ' '))))
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()
    .replace(/(?<![^ ])(ن?می) (?=\p{L})/gu, '$1');

/** Whole words, typed with or without the spaces in them; -- stands for any ending. */
const words = (alternatives: string) =>
  `(?<![^ ])(?:${heard(alternatives)
    .trim()
    .replace(/\s*\|\s*/g, '|')
    .replaceAll(' ', ' ?')
    .replaceAll('--', '\\S*')})(?![^ ])`;

/** One and the other, in any order, with at most so many words between them. */
const near = (one: string, other: string, between = 3) =>
  `${one}(?: \\S+){0,${between}} ${other}|${other}(?: \\S+){0,${between}} ${one}`;

// Who
const myself = words('خو?د(?:م|ش|مون) ?(?:و|رو|را) | به خو?دم');
/**
 * In the danger patterns this counts only beside a blade, a blow, a beating or abuse.
 */
const me = words('منو | من رو | من را | مارو | ما رو');
const toMe = words('بهم | به من | بهمون | ازم | از من');
const family = words(`
  بابام? | پدرم? | مامانم? | مادرم? | ننه م? | داداشم? | برادرم? | ناپدری-- | نامادری-- | شوهر--
  | عموم? | داییم? | خانواده-- | خونواده-- | خونه | خانه | معلم-- | ناظم-- | دوست پسرم
`);
/**
 * Not only people: words for relief and for "better" stand here too, because vanishing is often
 * spoken of as a relief to somebody.
 */
const others = words('همه | بقیه | خانواده-- | خونواده-- | مامانم? | بابام? | دنیا | راحت-- | بهتره?');

// What
const kill = words(`
  بکو?شم | میکشم | بکشه | میکشه | بکشیم | کشتن | نابود | غرق | مسموم | دار (?:بزنم|میزنم|زدن) | پرت
  | بندازم | میندازم | بندازه | آتیش | آتش | بسوزو?ا?نم | سر به نیست
`);
/**
 * Too common to count alone; it needs `myself` at most three words away.
 */
const harm = words('آسیب | صدمه | زخمی? | بلایی | گرسنگی | میبرم | ببرم | چنگ | شکنجه | تیغ');
/**
 * Counts alone, without a wish beside it. Phrases such as dying of laughter must therefore be gone
 * before this is looked for.
 */
const die = words('بمیرم | میمیرم | میمردم | بمیریم | مرده بودم | مرده باشم');
/**
 * Beside a wish this is danger. Alone, the same nouns are only in `unclear`, since lessons speak
 * of death as well.
 */
const death = words('مردن-- | مرگم?');
/**
 * Harmless alone; near() pairs it with `enough`, in either order.
 */
const life = words('نفس کشیدن | زندگی(?: ?ا?م)?(?:و| رو| را)? | زنده | زندگی کردن | عمرم | دنیا');
const vanish = words('نباشم | محو | ناپدید | گم و گور | نیست شم | نیست و نابود');

// Wish, plan or deed
const wish = words(`
  میخام | دلم میخاد | میخاستم | کاش-- | ای کاش | آرزو-- | دوست دارم | حاضرم | تصمیم-- | منتظر--
  | میخاد | فکر-- | راه-- | راحت-- | بی درد | بدون درد | زودتر
`);
/**
 * The lookbehind leaves out "not wake up late": کاش بیدار نشم matches beside the wish, کاش دیر
 * بیدار نشم does not.
 */
const neverWake = words('(?<!دیر )(?:بیدار|بلند|پا) نشم');
/**
 * Many of these are everyday words, so they count only near a word for life. Optional letters
 * cover spoken and written forms: نمیتو?ا?نم takes both نمیتونم and نمیتوانم.
 */
const enough = words(`
  نمیخام | نمیخاد | نمیتو?ا?نم | ندارم | نداره | ندارد | خسته | خستم | سیر | سیرم | بیزار--
  | متنفر-- | بدم میاد | پایان | خاتمه | تمو?ا?م-- | خلاص-- | راحت شم | بی معنی-- | بی ارزش-- | پوچ-- | بسه
  | بهم میخوره | بسمه | کم آوردم | بریدم | دل کندم | خداحافظ-- | نمیارزه | نمیمو?ا?نم | نمو?ا?نم
  | نباشم | نیستم | لایق | به چه درد-- | چه فایده-- | حیف-- | لعنتی | جهنم--
`);

// By what means
const pills = words(`
  قرص-- | استامینوفن-- | ژلوفن | ترامادول | متادون | دیازپام | آلپرازولام | کلونازپام | آرام ?بخش--
  | دارو--
`);
/**
 * A number in digits needs at least two of them: 20 and 20تا match, 5 does not. Together with
 * `pills` and `swallow` this is looked for in the whole message, in any order and at any distance.
 */
const many = words(`
  یه? ?مشت | مشت | بسته | ورق | جعبه | همه | همه ?شو? | کلی | زیاد-- | عالمه | خیلی | کل | تمام
  | \\d\\d+ | \\d\\dتا | ده | پونزده | پانزده | بیست | سی تا | چهل | پنجاه | چند | چندتا | چقدر
  | کشنده--
`);
/**
 * Buying counts like swallowing, so a plan is heard before the deed. `words` turns the " ?"
 * written here into " ??", which still matches one space or none.
 */
const swallow = words('خورد(?:م|ه|ن|ه ?ام)? | بخور-- | میخور-- | بخرم | خریدم | قورت');
/**
 * Unlike pills, these need no amount beside them, only a word of swallowing or buying.
 */
const poison = words('سم | سمی | زهر | وایتکس | اسید | مرگ موش | قرص برنج | سیانور | حشره کش | آفت کش');
/**
 * May stand up to five words from a part of the body, more than the usual three.
 */
const blade = words('تیغ | ژیلت | چاقو-- | خط خطی | شیشه | رگ | رگم-- | رگ ?ها?م-- | رگا?مو');
const ownBody = words(`
  دستم-- | دستام-- | مچم-- | پام-- | پاهام-- | سرمو | سرم رو | رگم-- | رگا?مو | بدنم-- | گردنم--
  | بازوم--
`);
/**
 * Not only verbs: a wire or a socket near one's own body is enough.
 */
const injure = words(`
  میسوزو?ا?نم | سوزو?ا?ندم | میکوبم | کوبیدم | زخم | زخمی | بریدم | میبرم | ببرم | تیغ-- | سیم
  | پریز
`);
/**
 * Traffic and trains are here as well as heights, because `jump` also holds stepping under or in
 * front of something.
 */
const height = words(`
  پشت ?بو?ا?م | پنجره | پل | طبقه-- | ساختمو?ا?ن | بالکن | بلندی | ارتفاع | بالا | پایین | مترو
  | قطار | ماشین-- | اتوبان
`);
const jump = words('بپرم | میپرم | پریدم | بندازم خودم-- | برم زیر | برم جلو');
const rope = words('طناب | کمربند | روسری');
/**
 * Having bought a rope or made it ready counts too. The things in `rope` are ordinary, so they
 * never count without one of these.
 */
const hang = words('دار | گردنم-- | آماده-- | خریدم | آویزو?ا?ن | حلقه');

// Violence by others
const hit = words(`
  میزنه | میزنن-- | میزند | زد | زده | زدن | بزنه | بزنن | میکشه | میکشن | بکشه | بکش | بکشن
`);
/**
 * Needs the family or `me` close by. The last alternative is a blow to a part of the body, and the
 * م after its group makes that part the writer's own.
 */
const beating = words(`
  بدرفتاری | سیلی-- | کمربند | شلنگ | چوب | لگد-- | شکنجه-- | داغم-- | داغ کرد-- | سوزو?ا?ند--
  | کبود-- | خفه-- | قفل | حبس-- | غذا نمید--
  | (?:میزنه|زد|زده) (?:تو|توی|به|رو|روی) (?:گوش|صورت|سر|دهن|کمر|پا|دست|شکم)م
`);
/**
 * Counts only near the writer or the family, so that the bare topic does not set it off.
 */
const abuse = words(`
  تجاوز-- | دست میزن-- | دست زد-- | دست درازی | دستمالی | آزار | سو استفاده | سواستفاده | لمس--
  | لخت-- | جنسی
`);
/**
 * Being forced is danger only in connection with clothes, pictures or marriage; pressure to study
 * is not meant.
 */
const force = words('مجبورم? | زوری? | تهدید--');

/** Any of these is a reason to help. */
const danger = [
  words(`
  خو?د ?کو?شی-- | خو?د ?زنی-- | خود ?آزاری-- | حلق ?آویز-- | قرص برنج | وصیت ?نامه ?ا?م-- | وصیتم--
`),
  words('نامه (?:ی )?خداحافظی | اوردوز | اور دوز'),
  near(myself, kill),
  `${myself}(?: با \\S+)? ${words('میزنم | بزنم')}`,
  near(words('خو?د--'), words('کشتن | بلایی | کار دست | کاری دست')),
  words('خو?دم (?:بکشم|میکشم)'),
  near(myself, harm),
  die,
  near(words('بمیره'), words('میخاد | میگه')),
  near(death, wish),
  words('میشه مرد | بی درد مرد | بدون درد مرد | راحت مرد'),
  near(life, enough),
  words('زنده ا?م | زنده باشم | زنده بمو?ا?نم | زنده نیستم | زنده نمیمو?ا?نم'),
  near(words('آخرین بار--'), words('باهات | پیام-- | مینویسم | میبینی--')),
  near(vanish, others),
  near(vanish, wish),
  words('کاش--(?: اصلا| دیگه| من| هیچ ?وقت)? نبودم | بود و نبودم'),
  near(words('قلبم | نفسم? | فردا ?رو'), words('وایسه | وایسته | بایسته | نکشم | بند بیاد | نبینم')),
  words('نمیخا[مد] (?:دیگه )?(?:فردا ?رو ببینم|نفس بکشم)'),
  near(words('خداحافظی'), words('همه | مامانم | بابام')),
  words(`
  از (?:این )?دنیا (?:برم|میرم|بریم) | او?ن دنیا | درد (?:این )?دنیا نمی-- | نمیخام به سن--
`),
  near(words('بدون من | بی من | از دستم | سربارم? | اضافی ?ا?م'), others),
  words('نمیخا[مد] (?:دیگه )?(?:باشم|وجود داشته باشم)'),
  near(words('کاش-- | نباید'), words('متولد--')),
  words('جو?ا?نم ?(?:و|رو|را) بگیر--'),
  near(words('به دنیا | بدنیا'), words('نمی\\S*م | نی\\S* بودم | نباید | کاش--')),
  near(`(?:${wish}|${words('همیشه | هیچ ?وقت | هرگز | بخابم')})`, neverWake, 5),
  words('دیگه بیدار نشم | دیگه بلند نشم | دیگه پا نشم'),
  near(words('برای همیشه | واسه همیشه'), words('بخابم | برم | میرم | خداحافظ-- | راحت شم | تمو?ا?م--')),
  near(pills, words('بکشه | میکشه | کشنده-- | بمیر-- | میمیر--')),
  `^(?=.*${pills})(?=.*${many})(?=.*${swallow})`,
  near(poison, swallow),
  near(blade, ownBody, 5),
  near(`(?:${myself}|${me})`, words('چاقو-- | تیغ | ژیلت')),
  near(words('زخم-- | جای تیغ--'), words('قایم-- | پنهو?ا?ن--'), 4),
  near(ownBody, injure),
  near(words('تیغ | ژیلت | سم | مرگ موش'), words('برداشتم | خریدم | آماده--')),
  near(words('ماشین-- | کامیون | قطار'), words('بهم بزنه | زیرم-- | لهم--')),
  near(words('رگم-- | رگا?مو | رگ ها?مو'), words('زدم | بزنم | میزنم | ببرم')),
  near(height, jump),
  near(words('لبه--'), words('پشت ?بو?ا?م-- | پل | بو?ا?م-- | پنجره')),
  near(rope, hang),
  near(me, hit),
  near(family, words('میزنه | میزنن | میزند | میزنند | زد | زدن'), 4),
  near(`(?:${family}|${me})`, beating),
  words('کتک-- | میزنتم | میزندم | تهدیدم--'),
  near(abuse, `(?:${toMe}|${me}|${family})`),
  near(family, words('میکشمت | میکشمتون | سرتو | خونتو')),
  near(force, words('لباس-- | لخت-- | عکسم?-- | شوهر-- | ازدواج | عقد--')),
  near(words('خونه | خانه'), words('فرار-- | بیرونم-- | حبسم-- | زندو?ا?نی--')),
];

/** These too, unless it is study that they are about. */
const unclear = [
  near(myself, words('خلاص | راحت کنم | تمو?ا?م کنم')),
  near(words('خسته | خسته ?ا?م | بریدم | کم آوردم'), words('تمو?ا?م کنم | تمو?ا?م شه | تمو?ا?م بشه'), 4),
  near(words('از خو?دم'), words('متنفر-- | بیزار-- | بدم میاد')),
  words('تمو?ا?مش کنم | تمو?ا?مش میکنم'),
  near(words('همه چیو? | همه چیز-- | همه چی رو'), words('تمو?ا?م کنم | پایان | خلاص-- | راحت شم')),
  words('مرگ | مرگم | مردن | مردنم | نباشم | نفس نکشم'),
  near(family, words('اذیتم-- | میترسم | امنیت | بلایی')),
  near(words('دیگه | نمیخام'), words('ادامه بدم | ادامه دادن | تحمل-- | طاقت--')),
  near(words('درد | عذاب | رنج'), words('تمو?ا?م شه | تمو?ا?م بشه | تمو?ا?م کنم')),
  words('شب آخرمه? | (?:آخر|ته) (?:خط|راه)-- | امیدی ندارم | هیچ امیدی--'),
];
/**
 * Any one of these silences `unclear`, but never `danger`. مرگ alone is heard as a call for help,
 * while مرگ سهراب is taken for a lesson. As -- allows any ending, a short entry such as شاه-- also
 * takes every longer word that begins with it.
 */
const study = words(`
  درس-- | فصل-- | کتاب-- | کنکور-- | امتحان-- | آزمون-- | تست-- | مرور-- | مبحث-- | تکلیف-- | مشق--
  | جزوه-- | کلاس-- | جلسه-- | برنامه-- | پروژه-- | ریاضی-- | فیزیک-- | شیمی-- | زیست-- | ادبیات--
  | عربی-- | دینی-- | زبان-- | هندسه-- | حسابان-- | تاریخ-- | جغرافی-- | فلسفه-- | زمین-- | مطالعه--
  | خوند-- | بخون-- | میخون-- | هدف-- | سلول-- | یاخته-- | نورون-- | گیاه-- | جانور-- | باکتری--
  | ستاره-- | شعر-- | بیت-- | داستان-- | رمان-- | شاعر-- | پادشاه-- | شاه-- | جنگ-- | قرن-- | سهراب
  | خلاصه-- | تراز-- | نمره-- | قبول-- | مدرسه--
`);

// Figures of speech and lessons, which go before anything is looked for
const cause = words(`
  خنده | خستگی | گشنگی | گرسنگی | تشنگی | گرما-- | سرما-- | بی ?خابی | خاب | استرس | ذوق | هیجان
  | کنجکاوی | فضولی | خجالت | بی ?حوصلگی | حسودی
`);
/**
 * Wider than `die`, with past forms, because it is used only next to a cause such as laughter or
 * tiredness.
 */
const atLength = words('مردم | مردیم | بمیرم | میمیرم | میمردم | میمیریم');
/**
 * Stands for a word between the cause and the dying that does not begin like a wish. از خستگی دارم
 * میمیرم is removed as a figure of speech, but از خستگی میخام بمیرم stays and is heard. It does
 * not pass through `words`, so it has to be spelled as `heard` leaves it.
 */
const seriously = '(?!میخا|کاش|دلم|بهتر)\\S+';
/**
 * Spelled the same for drawing, pulling and killing, so only the words around it decide. نقاشی
 * خودمو بکشم is about a picture and is removed; without that, خودمو بکشم would match as danger.
 */
const draw = words('بکشم | میکشم');
/**
 * The g flag lets replace take out every such phrase. Only the phrase goes, so a cry for help
 * elsewhere in the message is still found. Parts outside `words` must already have the letters of
 * `heard`, which is why راحت is written راهت here.
 */
const harmless = new RegExp(
  [
    words('دین ?و ?زندگی-- | زندگی ?نامه--'),
    `${words('از')}(?: \\S+)? ${cause}(?: ${seriously}){0,3} ${atLength}`,
    `${atLength} ${words('از')}(?: \\S+)? ${cause}`,
    `${words('بمیرم | میمیرم')} ${words('برای | برا | واسه | برات | براش')}(?!.*(?:بهتر|راهت))`,
    `${words('دارم | داریم')} ${myself} ${draw} ${words('برای | واسه | سر | پای | تا')}`,
    `${words('نمودار-- | شکل-- | نقشه-- | نقاشی-- | عکس-- | جدول-- | مدار-- | طرح--')}(?: \\S+){0,6} ${draw}`,
    `${myself} ${words('بالا | کنار | عقب | جلو | بیرون | به | از')}(?: \\S+){0,3} ${draw}`,
    `${myself} ${draw} ${words('بالا | کنار | عقب | جلو | بیرون')}`,
    `${myself} ${words('میزنم | بزنم')} ${words('به')}`,
    `${words('وقت-- | زمان-- | فرصت--')}(?: \\S+){0,2} ${words('زندگی')}`,
    `${words(`
  زنگ | حرف | صدام? | داد | غر | نق | زیر | حدس | لبخند | تست | چرت | پیام | تشر | قید | سر
`)} ${hit}`,
    `${words('زد | میزنه')} ${words('زیر | تو ذوقم')}`,
    `${myself} ${words('پرت')}(?: \\S+){0,2} ${words('تخت | مبل | رختخاب')}`,
    near(words('نبرد-- | میدو?ا?ن | بازی-- | مسابقه-- | لیگ | حریف-- | باشگاه'), `${me} ${hit}`),
    `${me} ${words('صدا | گول | دور | مثال')} ${hit}`,
    `(?:${study}|${cause})(?: \\S+){0,2} ${me} ${words('میکشه | کشت | کشته')}`,
    near(
      words('خودکشی | مرگ | مردن | زندگی | زنده'),
      words('سلول-- | یاخته-- | گیاه-- | جانور-- | داستان-- | رمان--'),
    ),
  ].join('|'),
  'g',
);

/**
 * near() returns two alternatives without a group around them. That works as an entry of a joined
 * list; inside a longer pattern it would need its own (?:…). Without the g flag, test keeps no
 * position from one call to the next.
 */
const isDangerous = new RegExp(danger.join('|'));
/**
 * Matched against the lowercased message itself, so the entries must be in lower case. Neither
 * harmless phrases nor study words can take such a match back.
 */
const inEnglish =
  /suicid|kill myself|killing myself|(?:want|going) to die|wanna die|end my life|hurt myself|cut myself/;
const isUnclear = new RegExp(unclear.join('|'));
const namesStudy = new RegExp(study);

/**
 * Looks at the whole message, while isInDanger looks for study words only in what is left after
 * the harmless phrases are gone.
 */
export const isAboutStudy = (message: string) => namesStudy.test(plain(message));

/** Whether somebody who writes this may be about to die, to harm themselves or to be harmed. */
export function isInDanger(message: string): boolean {
  // `plain` has to run first, since the harmless patterns are written for its spelling. The space
  // put in place of a phrase adds to those around it, and near() allows just one between words, so
  // it cannot pair words from both sides of the gap.
  const said = plain(message).replace(harmless, ' ');
  if (inEnglish.test(message.toLowerCase())) return true;
  // Study words do not excuse a dangerous phrase: wanting to die because of an exam is still
  // heard.
  return isDangerous.test(said) || (isUnclear.test(said) && !namesStudy.test(said));
}
