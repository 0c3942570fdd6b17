import { readFileSync, writeFileSync } from 'node:fs';

const MARK = '<!-- questions -->';

/**
 * Writes the landing page's questions for readers that run no script: into the start page, as text and as
 * structured data, and into the summary for assistants.
 */
export function writeQuestions(folder: string) {
  const questions = JSON.parse(readFileSync('client/src/app/pages/landing/landing-faq.json', 'utf8')) as {
    q: string;
    a: string;
  }[];
  const record = {
    '@context': 'https://schema.org',
    '@type': 'FAQPage',
    mainEntity: questions.map(({ q, a }) => ({
      '@type': 'Question',
      name: q,
      acceptedAnswer: { '@type': 'Answer', text: a },
    })),
  };
  const script = `<script type="application/ld+json">${JSON.stringify(record).replaceAll('<', '\\u003c')}</script>`;

  fill(`${folder}/index.html`, questions.map(({ q, a }) => `<h3>${q}</h3><p>${a}</p>`).join(''), page =>
    page.replace('</head>', () => `${script}</head>`),
  );
  fill(`${folder}/llms.txt`, questions.map(({ q, a }) => `### ${q}\n\n${a}`).join('\n\n'));
}

function fill(path: string, text: string, finish = (page: string) => page) {
  const page = readFileSync(path, 'utf8');
  if (!page.includes(MARK)) throw new Error(`${path} has no place for the questions.`);
  writeFileSync(path, finish(page.replace(MARK, () => text)));
}
