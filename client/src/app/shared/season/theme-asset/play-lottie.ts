import type { AnimationItem } from 'lottie-web';

/** Plays a vector animation there, or shows its first frame. Returns what ends it, also while it is still loading. */
export function playLottie(
  container: HTMLElement,
  path: string,
  { moves, loop }: { moves: boolean; loop: boolean },
): () => void {
  let isOver = false;
  let animation: AnimationItem | undefined;
  import('lottie-web/build/player/esm/lottie_light.min.js')
    .then(({ default: player }) => {
      if (isOver || !container.isConnected) return;
      animation = player.loadAnimation({
        container,
        path,
        renderer: 'svg',
        loop: loop && moves,
        autoplay: moves,
      });
      if (!moves) animation.addEventListener('DOMLoaded', () => animation?.goToAndStop(0, true));
    })
    .catch(() => undefined); // an ornament that can't be shown is left out
  return () => {
    isOver = true;
    animation?.destroy();
  };
}
