const PRINTING = 'is-printing';
/** In ms: no print dialog stays open longer, and some browsers never tell when it is closed. */
const PRINT_TIMEOUT_MS = 10 * 60_000;

let finish = () => {};

/**
 * Prints one element of the class `print-sheet` and nothing else; sheet-of-paper.css hides the rest of the page. On
 * phones `print` returns before anything is printed, so the sheet goes back only when the browser says that it is done.
 */
export function printSheet(sheet: HTMLElement) {
  finish();
  const { parentNode: parent, nextSibling: next } = sheet;
  const { body } = document;
  finish = () => {
    finish = () => {};
    clearTimeout(timer);
    removeEventListener('afterprint', restore);
    body.classList.remove(PRINTING);
    if (parent) parent.insertBefore(sheet, next?.parentNode === parent ? next : null);
  };
  const restore = () => finish();
  const timer = setTimeout(restore, PRINT_TIMEOUT_MS);
  body.append(sheet);
  body.classList.add(PRINTING);
  addEventListener('afterprint', restore);
  try {
    print();
  } catch (error) {
    finish();
    throw error;
  }
}
