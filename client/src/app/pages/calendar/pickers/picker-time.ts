/** What the picker shows of a time, given as 09:05: the nearest five minutes of the same hour. */
export function pickerTime(time: string, defaultHour: number): { hour: number; minute: number } {
  if (!time) return { hour: defaultHour, minute: 0 };
  const [hour = 0, minute = 0] = time.split(':').map(Number);
  return { hour, minute: Math.min(55, Math.round(minute / 5) * 5) };
}
