/** Null when there is no such picture. */
export async function loadImage(address: string): Promise<HTMLImageElement | null> {
  const image = new Image();
  // The handlers are in place before the address is set, so no event is missed.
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
  // Only now, as loading reads from this address; a failed picture gets here too.
  URL.revokeObjectURL(address);
  return image;
}
