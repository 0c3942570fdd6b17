/** Writes numbers of any width, one after the other, the highest bit first. */
export class BitWriter {
  private bytes = new Uint8Array(1 << 16);
  private length = 0;
  private pending = 0;
  private pendingBits = 0;

  /** At most 24 bits. */
  write(value: number, bits: number) {
    this.pending = (this.pending << bits) | (value & ((1 << bits) - 1));
    this.pendingBits += bits;
    while (this.pendingBits >= 8) {
      this.pendingBits -= 8;
      this.append(this.pending >>> this.pendingBits);
    }
    this.pending &= (1 << this.pendingBits) - 1;
  }

  writeZeros(count: number) {
    for (; count > 24; count -= 24) this.write(0, 24);
    this.write(0, count);
  }

  /** Fills the last byte with zeros. */
  align() {
    if (this.pendingBits) this.write(0, 8 - this.pendingBits);
  }

  /** What has been written since the last call. */
  take(): Uint8Array {
    const taken = this.bytes.slice(0, this.length);
    this.length = 0;
    return taken;
  }

  private append(byte: number) {
    if (this.length === this.bytes.length) {
      const larger = new Uint8Array(this.length * 2);
      larger.set(this.bytes);
      this.bytes = larger;
    }
    this.bytes[this.length++] = byte;
  }
}
