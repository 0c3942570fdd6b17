import { copyText } from '#app/core/copy-text';
import { temporary } from '#app/core/temporary';

const SHOWN_MS = 1800;

/** Copies a text, and is true for a moment when that has worked. */
export function copied() {
  const isCopied = temporary(false, SHOWN_MS);
  const copy = async (text: string | Promise<string>) => {
    if (await copyText(await text)) isCopied.show(true);
  };
  return Object.assign(isCopied, { copy });
}
