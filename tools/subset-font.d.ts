// Installed only while fonts are cut, and without types of its own.
declare module 'subset-font' {
  interface Options {
    targetFormat: string;
    noHinting?: boolean;
    keepFeatures?: string[];
    preserveNameIds?: number[];
    variationAxes?: Record<string, number | { min: number; max: number }>;
  }
  export default function subsetFont(font: Buffer, text: string, options: Options): Promise<Buffer>;
}
