/*
 * Holds ready-made English questions for Persian-speaking students, grouped by the point of
 * grammar or vocabulary that they practise. It is plain data without logic: each group pairs the
 * topics it belongs to with its questions, and each question brings its right answer, three wrong
 * ones and a Persian explanation. The topics are given in Persian and mostly in English too. Most
 * questions are sentences with a gap, written as four underscores, while a few ask directly for a
 * word or a plural. `banks.test.ts` reads this list along with the other banks, so its rules hold
 * for every question added here.
 */
import type { QuestionBank } from '../question-source';

export const englishBank: QuestionBank[] = [
  {
    topics: ['حروف اضافه انگلیسی', 'prepositions'],
    questions: [
      {
        text: 'My birthday is ____ October.',
        answer: 'in',
        wrong: ['on', 'at', 'to'],
        explanation: 'پیش از نام ماه «in» می‌آید. «on» برای روز و «at» برای ساعت است.',
      },
      {
        text: "The class starts ____ 8 o'clock.",
        answer: 'at',
        wrong: ['in', 'on', 'of'],
        explanation: 'پیش از ساعت «at» می‌آید؛ «on» برای روز و «in» برای ماه و سال است.',
      },
      {
        text: "We don't go to school ____ Friday.",
        answer: 'on',
        wrong: ['at', 'in', 'from'],
        explanation: 'پیش از نام روزهای هفته «on» می‌آید.',
      },
      {
        text: 'She is very good ____ mathematics.',
        answer: 'at',
        wrong: ['to', 'from', 'by'],
        explanation: 'صفت «good» با «at» می‌آید وقتی از توانایی در کاری حرف می‌زنیم.',
      },
      {
        text: "I'm interested ____ history.",
        answer: 'in',
        wrong: ['at', 'for', 'of'],
        explanation: 'پس از «interested» حرف اضافه‌ی «in» می‌آید.',
      },
      {
        text: 'He has been ill ____ three days.',
        answer: 'for',
        wrong: ['since', 'from', 'ago'],
        explanation: '«for» با مدت زمان می‌آید و «since» با نقطه‌ی آغاز، مانند «since Monday».',
      },
    ],
  },
  {
    topics: ['شرطی انگلیسی', 'جمله‌های شرطی', 'conditionals'],
    questions: [
      {
        text: 'If it rains tomorrow, we ____ at home.',
        answer: 'will stay',
        wrong: ['stayed', 'would have stayed', 'have stayed'],
        explanation: 'در شرطی نوع اول، پس از «if» حال ساده و در بخش دیگر «will» می‌آید.',
      },
      {
        text: 'If I ____ a bird, I would fly to you.',
        answer: 'were',
        wrong: ['will be', 'am', 'have been'],
        explanation: 'در شرطی نوع دوم، برای حالتی غیرواقعی، پس از «if» گذشته‌ی ساده می‌آید: «If I were».',
      },
      {
        text: 'Water ____ if you heat it to 100°C at sea level.',
        answer: 'boils',
        wrong: ['boiled', 'would boil', 'had boiled'],
        explanation: 'برای حقیقت‌های همیشگی هر دو بخش جمله‌ی شرطی حال ساده است.',
      },
      {
        text: 'I would buy that car if I ____ enough money.',
        answer: 'had',
        wrong: ['have', 'will have', 'would have'],
        explanation: 'شرطی نوع دوم: در بخش اصلی «would» و پس از «if» گذشته‌ی ساده می‌آید.',
      },
      {
        text: 'If you had told me about your problem, I ____ you.',
        answer: 'would have helped',
        wrong: ['will help', 'help', 'had helped'],
        explanation:
          'شرطی نوع سوم درباره‌ی گذشته‌ای است که رخ نداده: «had» و شکل سوم پس از «if»، و «would have» در بخش دیگر.',
      },
    ],
  },
  {
    topics: ['مجهول انگلیسی', 'passive'],
    questions: [
      {
        text: 'This bridge ____ in 1950.',
        answer: 'was built',
        wrong: ['built', 'is building', 'has built'],
        explanation: 'پل خودش نمی‌سازد، ساخته می‌شود؛ و چون سال گذشته‌ای آمده، مجهول گذشته‌ی ساده درست است.',
      },
      {
        text: 'English ____ in many countries.',
        answer: 'is spoken',
        wrong: ['speaks', 'is speaking', 'has spoken'],
        explanation:
          'مجهول حال ساده از «is» و شکل سوم فعل ساخته می‌شود. زبان حرف نمی‌زند، به آن حرف می‌زنند.',
      },
      {
        text: 'The letters ____ by my sister yesterday.',
        answer: 'were written',
        wrong: ['wrote', 'was written', 'are writing'],
        explanation: '«letters» جمع است، پس «were» می‌گیرد، و «by» فاعل جمله‌ی مجهول را نشان می‌دهد.',
      },
      {
        text: 'The windows ____ every week. They are always clean.',
        answer: 'are washed',
        wrong: ['wash', 'are washing', 'have washed'],
        explanation: 'پنجره‌ها شسته می‌شوند؛ چون کار هر هفته تکرار می‌شود، مجهول حال ساده می‌آید.',
      },
      {
        text: 'A new hospital will ____ here next year.',
        answer: 'be built',
        wrong: ['build', 'built', 'be building'],
        explanation: 'مجهول آینده از «will be» و شکل سوم فعل ساخته می‌شود.',
      },
    ],
  },
  {
    topics: ['صفت تفضیلی انگلیسی', 'مقایسه در انگلیسی', 'comparatives'],
    questions: [
      {
        text: 'Damavand is ____ mountain in Iran.',
        answer: 'the highest',
        wrong: ['higher', 'highest than', 'the higher'],
        explanation: 'وقتی یکی را با همه مقایسه می‌کنیم، صفت عالی با «the» می‌آید.',
      },
      {
        text: 'This book is ____ than that one.',
        answer: 'more interesting',
        wrong: ['most interesting', 'interestinger', 'the most interesting'],
        explanation: 'صفت‌های بلند با «more» مقایسه می‌شوند و «er» نمی‌گیرند. «most» برای صفت عالی است.',
      },
      {
        text: 'My room is as ____ as yours.',
        answer: 'big',
        wrong: ['bigger', 'biggest', 'the biggest'],
        explanation: 'میان «as … as» شکل ساده‌ی صفت می‌آید.',
      },
      {
        text: 'Her English is ____ than mine.',
        answer: 'better',
        wrong: ['gooder', 'best', 'well'],
        explanation: '«good» بی‌قاعده است: good، better، best.',
      },
      {
        text: 'Today is ____ than yesterday.',
        answer: 'hotter',
        wrong: ['hot', 'hottest', 'more hot'],
        explanation: 'صفت کوتاه «er» می‌گیرد و حرف آخر «hot» تکرار می‌شود.',
      },
    ],
  },
  {
    topics: ['ضمیر موصولی انگلیسی', 'relative pronouns'],
    questions: [
      {
        text: 'The man ____ lives next door is a doctor.',
        answer: 'who',
        wrong: ['which', 'whose', 'where'],
        explanation: '«who» برای انسان و به جای فاعل می‌آید. «which» برای چیزها و «whose» برای مالکیت است.',
      },
      {
        text: 'This is the house ____ I was born.',
        answer: 'where',
        wrong: ['which', 'who', 'whose'],
        explanation: 'اینجا «where» به جای «in which» برای مکان آمده است. با «which» به «in» نیاز بود.',
      },
      {
        text: 'I know a girl ____ father is a pilot.',
        answer: 'whose',
        wrong: ['who', 'which', 'whom'],
        explanation: '«whose» مالکیت را نشان می‌دهد: پدرِ آن دختر.',
      },
      {
        text: 'The book ____ is on the table is mine.',
        answer: 'which',
        wrong: ['who', 'whose', 'where'],
        explanation: 'برای چیزها «which» یا «that» می‌آید و «who» برای انسان است.',
      },
      {
        text: 'Do you remember the day ____ we first met?',
        answer: 'when',
        wrong: ['which', 'who', 'whose'],
        explanation: 'برای زمان «when» می‌آید. «which» اینجا به «on» نیاز داشت.',
      },
    ],
  },
  {
    topics: ['مصدر و اسم مصدر انگلیسی', 'gerund', 'infinitive'],
    questions: [
      {
        text: 'I enjoy ____ to music.',
        answer: 'listening',
        wrong: ['listen', 'to listen', 'listened'],
        explanation: 'پس از «enjoy» فعل با «ing» می‌آید.',
      },
      {
        text: 'She decided ____ medicine.',
        answer: 'to study',
        wrong: ['studying', 'studied', 'study'],
        explanation: 'پس از «decide» مصدر با «to» می‌آید.',
      },
      {
        text: 'He is tired of ____ for the bus.',
        answer: 'waiting',
        wrong: ['wait', 'to wait', 'waited'],
        explanation: 'پس از حرف اضافه، مانند «of»، فعل با «ing» می‌آید.',
      },
      {
        text: 'My parents let me ____ to the party.',
        answer: 'go',
        wrong: ['to go', 'going', 'went'],
        explanation: 'پس از «let» و مفعول، مصدر بدون «to» می‌آید.',
      },
      {
        text: 'She has finished ____ the report.',
        answer: 'writing',
        wrong: ['to write', 'write', 'wrote'],
        explanation: 'پس از «finish» فعل با «ing» می‌آید.',
      },
    ],
  },
  {
    topics: ['افعال کمکی انگلیسی', 'modals'],
    questions: [
      {
        text: 'You ____ smoke in the hospital. It is forbidden.',
        answer: "mustn't",
        wrong: ["needn't", 'might', "don't have to"],
        explanation: "«mustn't» ممنوع بودن را می‌رساند. «needn't» و «don't have to» یعنی لازم نیست.",
      },
      {
        text: 'You look ill. You ____ see a doctor.',
        answer: 'should',
        wrong: ["shouldn't", 'used to', 'would'],
        explanation: '«should» برای پیشنهاد و نصیحت است.',
      },
      {
        text: 'He ____ swim when he was five.',
        answer: 'could',
        wrong: ['can', 'must', 'may'],
        explanation: 'گذشته‌ی «can» برای توانایی، «could» است.',
      },
      {
        text: "It's Friday. You ____ get up early today.",
        answer: "don't have to",
        wrong: ["mustn't have", 'have', 'has to'],
        explanation: "«don't have to» یعنی لازم نیست. سه گزینه‌ی دیگر با «get» جمله‌ی درستی نمی‌سازند.",
      },
      {
        text: "She isn't answering the phone. She ____ be asleep, but I'm not sure.",
        answer: 'might',
        wrong: ['must to', 'has', "can't to"],
        explanation: '«might» احتمال را می‌رساند و پس از فعل کمکی «to» نمی‌آید.',
      },
    ],
  },
  {
    topics: ['پرسش و پاسخ انگلیسی', 'ضمیر انگلیسی', 'question words'],
    questions: [
      {
        text: 'You are a student, ____?',
        answer: "aren't you",
        wrong: ['are you', "don't you", "isn't it"],
        explanation: 'پرسش تأییدی پس از جمله‌ی مثبت، منفی می‌آید و همان فعل کمکی را دارد.',
      },
      {
        text: "She doesn't like coffee, ____?",
        answer: 'does she',
        wrong: ["doesn't she", 'is she', 'do she'],
        explanation: 'جمله منفی است، پس پرسش تأییدی مثبت می‌آید و فعل کمکی همان «does» است.',
      },
      {
        text: '"____ do you go to school?" "By bus."',
        answer: 'How',
        wrong: ['When', 'Who', 'Why'],
        explanation: 'پاسخ، وسیله‌ی رفتن را می‌گوید، پس پرسش با «How» است.',
      },
      {
        text: '"____ books do you have?" "About fifty."',
        answer: 'How many',
        wrong: ['How much', 'How long', 'How often'],
        explanation:
          '«How many» برای اسم شمارش‌پذیر است و «How much» برای شمارش‌ناپذیر. «How long» مدت و «How often» تکرار را می‌پرسد.',
      },
      {
        text: "This pen isn't yours. It is ____.",
        answer: 'mine',
        wrong: ['my', 'me', 'I'],
        explanation: 'ضمیر ملکی «mine» تنها می‌آید. پس از «my» باید اسم بیاید.',
      },
      {
        text: 'I cut ____ while I was cooking.',
        answer: 'myself',
        wrong: ['me', 'my', 'mine'],
        explanation: 'وقتی فاعل و مفعول یکی باشند، ضمیر انعکاسی می‌آید: I و myself.',
      },
    ],
  },
  {
    topics: ['اسم در انگلیسی', 'حروف تعریف', 'articles'],
    questions: [
      {
        text: "There isn't ____ milk in the fridge.",
        answer: 'much',
        wrong: ['many', 'a few', 'a'],
        explanation:
          '«milk» شمارش‌ناپذیر است. «many» و «a few» با اسم جمع و «a» با اسم مفرد شمارش‌پذیر می‌آید.',
      },
      {
        text: 'She is ____ honest person.',
        answer: 'an',
        wrong: ['a', 'two', 'many'],
        explanation: '«h» در «honest» خوانده نمی‌شود و واژه با صدای مصوت آغاز می‌شود.',
      },
      {
        text: 'What is the plural of "child"?',
        answer: 'children',
        wrong: ['childs', 'childes', 'childrens'],
        explanation: 'جمع این اسم بی‌قاعده است و «s» نمی‌گیرد.',
      },
      {
        text: 'The news ____ very good today.',
        answer: 'is',
        wrong: ['are', 'were', 'have been'],
        explanation: '«news» با اینکه «s» دارد، شمارش‌ناپذیر است و فعل مفرد می‌گیرد.',
      },
      {
        text: 'There are three ____ in the box.',
        answer: 'knives',
        wrong: ['knifes', 'knife', 'knive'],
        explanation: 'اسم‌هایی مانند «knife» و «wife» در جمع به «ves» ختم می‌شوند.',
      },
    ],
  },
  {
    topics: ['واژگان انگلیسی', 'لغات انگلیسی', 'لغت انگلیسی', 'لغت زبان', 'لغات زبان', 'vocabulary'],
    questions: [
      {
        text: 'The opposite of "ancient" is ____.',
        answer: 'modern',
        wrong: ['old', 'historic', 'huge'],
        explanation: '«ancient» یعنی باستانی و «modern» یعنی امروزی.',
      },
      {
        text: 'A person who flies a plane is a ____.',
        answer: 'pilot',
        wrong: ['passenger', 'driver', 'sailor'],
        explanation: '«passenger» مسافر، «driver» راننده و «sailor» دریانورد است.',
      },
      {
        text: 'If something is "useful", it ____.',
        answer: 'helps you do something',
        wrong: ['costs a lot of money', 'is full of water', 'cannot be seen'],
        explanation: '«useful» یعنی سودمند و به‌دردبخور.',
      },
      {
        text: 'Which word means "very tired"?',
        answer: 'exhausted',
        wrong: ['excited', 'expensive', 'exact'],
        explanation: '«excited» هیجان‌زده، «expensive» گران و «exact» دقیق است.',
      },
      {
        text: 'You borrow books from a ____.',
        answer: 'library',
        wrong: ['bakery', 'laboratory', 'pharmacy'],
        explanation:
          '«library» کتابخانه است. «bakery» نانوایی، «laboratory» آزمایشگاه و «pharmacy» داروخانه است.',
      },
      {
        text: 'To "give up" smoking means to ____ smoking.',
        answer: 'stop',
        wrong: ['start', 'enjoy', 'increase'],
        explanation: '«give up» یعنی دست کشیدن از کاری.',
      },
      {
        text: 'The noun form of "decide" is ____.',
        answer: 'decision',
        wrong: ['decisive', 'decidedly', 'decided'],
        explanation: '«decision» یعنی تصمیم. «decisive» صفت، «decidedly» قید و «decided» شکل گذشته است.',
      },
      {
        text: 'The adverb form of "careful" is ____.',
        answer: 'carefully',
        wrong: ['careless', 'care', 'carefulness'],
        explanation:
          'بیشتر قیدها با افزودن «ly» به صفت ساخته می‌شوند. «careless» صفت و دو واژه‌ی دیگر اسم‌اند.',
      },
      {
        text: 'A place where two roads meet is a ____.',
        answer: 'crossroads',
        wrong: ['sidewalk', 'tunnel', 'platform'],
        explanation: '«sidewalk» پیاده‌رو، «tunnel» تونل و «platform» سکوی قطار است.',
      },
    ],
  },
];
