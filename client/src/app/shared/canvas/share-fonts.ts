const FAMILY = 'RaviShare';
const FACES = { 400: 'Regular', 500: 'Medium', 600: 'SemiBold', 700: 'Bold', 800: 'ExtraBold' };
const SAMPLE = 'کتاوو ۰۱۲۳۴۵۶۷۸۹';
const TIMEOUT_MS = 10_000;

/** The font of a text on a share image; the size in px. */
export function shareFont(weight: number, size: number): string {
  return `${weight} ${size}px ${FAMILY}, Ravi, Vazirmatn, sans-serif`;
}

/**
 * Loads the faces into the fonts of the page or of a worker. A canvas draws only with letters that are there
 * already, and silently takes others for those that aren't.
 */
export async function loadShareFonts(fonts: FontFaceSet): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('timeout')), TIMEOUT_MS);
  });
  const faces = Object.entries(FACES).map(async ([weight, file]) => {
    const face = new FontFace(FAMILY, `url("/fonts/Ravi-${file}.woff2") format("woff2")`, { weight });
    fonts.add(await face.load());
  });
  await Promise.race([Promise.all(faces), timeout]).finally(() => clearTimeout(timer));
  const isMissing = Object.keys(FACES).some(weight => !fonts.check(`${weight} 40px ${FAMILY}`, SAMPLE));
  if (isMissing) throw new Error('incomplete');
}
