/** Closes or drops what is unfinished at the end of a text that is still being written, so that no signs flicker. */
export function repairPartialMarkdown(text: string): string {
  const lines = text.replace(/(^|\n)[ \t]*(?:[-*+>]|\d+[.)]|#{1,6})[ \t]*$/, '$1'); // a line that holds only its marker
  return closeMarkers(openLabel(openLink(lines)));
}

/** Behind the last of these signs, before a place. */
const behind = (text: string, signs: string[], before = text.length) =>
  before > 0 ? 1 + Math.max(...signs.map(sign => text.lastIndexOf(sign, before - 1))) : 0;

/** Of a link without its end only the label stays. */
function openLink(text: string): string {
  const middle = text.indexOf('](', behind(text, [')', '\n']));
  if (middle < 0) return text;
  const start = text.indexOf('[', behind(text, [']', '\n'], middle));
  return start < 0 || start > middle ? text : text.slice(0, start) + text.slice(start + 1, middle);
}

function openLabel(text: string): string {
  const start = text.indexOf('[', behind(text, [']', '\n']));
  return start < 0 ? text : text.slice(0, start) + text.slice(start + 1);
}

function closeMarkers(text: string): string {
  const open: string[] = [];
  let at = 0;
  while (at < text.length) {
    const sign = text[at]!;
    if (sign === '\\') {
      at += 2;
    } else if (sign === '`') {
      const run = /^`+/.exec(text.slice(at))![0];
      const closer = text.indexOf(run, at + run.length);
      if (closer < 0) {
        open.push(run);
        break;
      }
      at = closer + run.length;
    } else if (sign === '*' || sign === '~') {
      const marker = text[at + 1] === sign ? sign + sign : sign;
      const end = at + marker.length;
      if (open.at(-1) === marker) open.pop();
      else if (marker !== '~') {
        if (end >= text.length) {
          text = text.slice(0, at);
          break;
        }
        if (/\S/.test(text[end]!) && !/[a-z\d]/i.test(text[at - 1] ?? '')) open.push(marker);
      }
      at = end;
    } else at++;
  }
  return text + open.reverse().join('');
}
