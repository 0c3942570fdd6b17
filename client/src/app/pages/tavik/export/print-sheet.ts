const PRINTING = 'is-printing';

/** Prints one element of the class `print-sheet` and nothing else; styles/print.css hides the rest of the page. */
export function printSheet(sheet: HTMLElement) {
  const { parentNode: parent, nextSibling: next } = sheet;
  const { body } = document;
  const restore = () => {
    removeEventListener('afterprint', restore);
    body.classList.remove(PRINTING);
    if (parent && sheet.parentNode !== parent) {
      parent.insertBefore(sheet, next?.parentNode === parent ? next : null);
    }
  };
  body.append(sheet);
  body.classList.add(PRINTING);
  addEventListener('afterprint', restore);
  try {
    print();
  } finally {
    restore();
  }
}
