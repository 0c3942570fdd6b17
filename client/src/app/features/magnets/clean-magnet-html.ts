const ALLOWED = new Set('B STRONG I EM U BR P DIV SPAN UL OL LI H1 H2 H3'.split(' '));
const ALIGNMENTS = ['right', 'left', 'center', 'justify', 'start', 'end'];

/** Leaves of an announcement's markup only its text, a few plain tags and their alignment. */
export function cleanMagnetHtml(markup: string | null): string {
  // Nothing loads or runs in a document that is not shown.
  const { body } = document.implementation.createHTMLDocument();
  body.innerHTML = markup ?? '';
  for (const child of Array.from(body.children)) clean(child);
  return body.innerHTML;
}

function clean(element: Element) {
  // What a template holds is none of its children, and would come through untouched.
  if (element instanceof HTMLTemplateElement) return element.remove();
  for (const child of Array.from(element.children)) clean(child);
  if (!ALLOWED.has(element.tagName)) return element.replaceWith(...Array.from(element.childNodes));
  const { textAlign } = (element as HTMLElement).style;
  for (const { name } of Array.from(element.attributes)) element.removeAttribute(name);
  if (ALIGNMENTS.includes(textAlign)) element.setAttribute('style', `text-align: ${textAlign}`);
}
