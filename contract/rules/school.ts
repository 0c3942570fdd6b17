/** As they are shown, stored and searched for. */
export const gradeNames = [
  'اول',
  'دوم',
  'سوم',
  'چهارم',
  'پنجم',
  'ششم',
  'هفتم',
  'هشتم',
  'نهم',
  'دهم',
  'یازدهم',
  'دوازدهم',
  'پشت‌کنکور',
  'دانشجو',
] as const;

export const studyTrackNames = ['ریاضی', 'تجربی', 'انسانی', 'هنر', 'زبان', 'فنی‌وحرفه‌ای'] as const;

/** Stands beside both lists for whoever finds nothing in them. */
export const otherOptionLabel = 'سایر';
