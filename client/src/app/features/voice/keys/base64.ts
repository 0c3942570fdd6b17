/** The usual alphabet, with padding. */
export function toBase64(bytes: ArrayBuffer | Uint8Array): string {
  // Each byte becomes one argument of a call, so this suits short inputs.
  return btoa(String.fromCharCode(...new Uint8Array(bytes)));
}

export function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(text), character => character.charCodeAt(0));
}
