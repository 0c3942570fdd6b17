/** More than any request of the app has. */
const DEEPEST = 32;
const MAX_VALUES = 5_000;

/**
 * Whether a JSON text holds far more lists, objects or values than anybody needs. Parsing and checking those takes a
 * hundred times as long as counting them, and everybody waits meanwhile.
 */
export function isExcessive(json: string): boolean {
  let depth = 0;
  let values = 0;
  for (let index = 0; index < json.length; index++) {
    switch (json[index]) {
      case '"':
        index = endOfText(json, index);
        break;
      case ',':
        values++;
        break;
      case '[':
      case '{':
        depth++;
        break;
      case ']':
      case '}':
        depth--;
    }
    if (depth > DEEPEST || values > MAX_VALUES) return true;
  }
  return false;
}

function endOfText(json: string, start: number): number {
  for (let end = json.indexOf('"', start + 1); end >= 0; end = json.indexOf('"', end + 1)) {
    let first = end;
    while (json[first - 1] === '\\') first--;
    if ((end - first) % 2 === 0) return end;
  }
  return json.length;
}
