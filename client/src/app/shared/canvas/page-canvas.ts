// What drawing needs of the page. A worker does without.

const SHRINK = 4;

interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** A surface to draw on. It is kept where the processor can read it, as it ends in a file and not on the screen. */
export function newSurface(width: number, height: number): CanvasRenderingContext2D {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('canvas-unavailable');
  return context;
}

/**
 * Lets taps through. A canvas only notes what it is told, and paints it all when somebody asks for a pixel: for
 * a whole card that takes a slow phone half a second.
 */
export function yieldToMain(context: CanvasRenderingContext2D): Promise<void> {
  context.getImageData(0, 0, 1, 1);
  return new Promise(resolve => setTimeout(resolve));
}

/** Draws a picture over its shadow. The shadow is blurred in small and then enlarged, which looks the same. */
export async function drawWithShadow(
  context: CanvasRenderingContext2D,
  picture: CanvasImageSource,
  { x, y, w, h }: Box,
  { color, blur, down }: { color: string; blur: number; down: number },
) {
  const rim = 1.5 * blur; // where it has faded away
  const small = newSurface(Math.ceil((w + 2 * rim) / SHRINK), Math.ceil((h + 2 * rim) / SHRINK));
  const { width, height } = small.canvas;
  // The picture itself stands beside the surface, and only its shadow falls on it.
  Object.assign(small, { shadowColor: color, shadowBlur: blur / SHRINK, shadowOffsetX: width });
  small.drawImage(picture, rim / SHRINK - width, rim / SHRINK, w / SHRINK, h / SHRINK);
  await yieldToMain(small);
  context.drawImage(small.canvas, x - rim, y - rim + down, width * SHRINK, height * SHRINK);
  await yieldToMain(context);
  context.drawImage(picture, x, y, w, h);
  await yieldToMain(context);
}

/** Null when there is no such picture, or when its site doesn't let others draw it. */
export async function loadImage(address: string): Promise<HTMLImageElement | null> {
  const image = new Image();
  image.crossOrigin = 'anonymous'; // or else the canvas could not be read any more
  const loaded = new Promise<HTMLImageElement | null>(resolve => {
    image.onload = () => resolve(image);
    image.onerror = () => resolve(null);
  });
  image.src = address;
  return loaded;
}

export async function blobImage(bytes: Blob): Promise<HTMLImageElement | null> {
  const address = URL.createObjectURL(bytes);
  const image = await loadImage(address);
  URL.revokeObjectURL(address);
  return image;
}

export function encode(canvas: HTMLCanvasElement, type = 'image/png', quality?: number): Promise<Blob> {
  return new Promise((resolve, reject) =>
    canvas.toBlob(file => (file ? resolve(file) : reject(new Error('encode-failed'))), type, quality),
  );
}
