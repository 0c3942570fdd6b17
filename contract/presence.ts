/** People, however many devices and tabs each has open. */
export interface PresenceCounts {
  online: number;
  studying: number;
}
