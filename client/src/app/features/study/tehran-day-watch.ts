import { DestroyRef, inject } from '@angular/core';
import { nextTehranMidnight, tehranDayKey } from '#contract/rules/tehran-day';
import { whenPageVisible } from '#app/core/when-page-visible';

/** Calls back when study begins to count for another day: just after midnight, or when the page is seen again. */
export function watchMidnight(refreshForNewDay: () => void) {
  let shownDay = tehranDayKey(new Date());
  let timer: ReturnType<typeof setTimeout>;
  const look = () => {
    const day = tehranDayKey(new Date());
    if (day === shownDay) return;
    shownDay = day;
    refreshForNewDay();
  };
  const wait = () => {
    const now = new Date();
    timer = setTimeout(() => (look(), wait()), nextTehranMidnight(now).getTime() - now.getTime() + 1000);
  };

  wait();
  const destroy = inject(DestroyRef);
  whenPageVisible(destroy, look);
  destroy.onDestroy(() => clearTimeout(timer));
}
