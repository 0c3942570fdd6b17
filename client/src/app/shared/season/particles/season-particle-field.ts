/*
 * Holds the particles of one surface and moves them on in time. Each step first lets the rain
 * begin, go on or end, then shifts the clouds, then moves the particles and replaces those that
 * have left; drawing only reads the result. One object with the season, size, colours and random
 * source is shared by all of this, so a resize changes it in place and counts from the next step
 * on.
 */
import { clamp } from '#contract/rules/clamp';
import { drawParticle } from './draw-particle';
import { makeDrop, makeParticle, type SeasonParticle, type Surroundings } from './season-particle';

interface Options extends Omit<Surroundings, 'rng'> {
  count: number;
  /** Drawn in place of flakes, leaves and petals. */
  sprite?: HTMLImageElement | null;
  rng?: () => number;
}

const LONGEST_STEP = 0.05;
const SHOWER = 12;
const CLOUDS_COME_IN = 2;
const OVERCAST = 0.22;

/** What falls, rises or glows in a season, with showers in autumn. Lengths in CSS px, times in seconds. */
export class SeasonParticleField {
  readonly particles: SeasonParticle[];
  /** What is left of the shower. */
  shower = 0;
  /** From clear to overcast, 0 to 1. */
  cloud = 0;
  private untilShower: number;
  private readonly around: Surroundings;
  private readonly sprite: HTMLImageElement | null;

  constructor({ count, sprite = null, rng = Math.random, ...around }: Options) {
    this.around = { ...around, rng };
    this.sprite = sprite;
    // The first ones are spread over the whole height, so the surface doesn't start empty. This
    // needs the surroundings to be set already.
    this.particles = Array.from({ length: count }, () => makeParticle(this.around, true));
    this.untilShower = this.drawDrySpell();
  }

  resize(width: number, height: number) {
    Object.assign(this.around, { width, height });
  }

  step(seconds: number) {
    // After a pause, as in a hidden tab, the time passed may be long; without the limit everything
    // would jump.
    const dt = clamp(seconds, 0, LONGEST_STEP);
    if (this.around.season === 'autumn') this.rain(dt);
    this.cloud = clamp(this.cloud + (this.shower > 0 ? dt : -dt) / CLOUDS_COME_IN, 0, 1);

    // Backwards, because removing a drop shifts those after it, and a forward loop would skip one.
    for (let i = this.particles.length - 1; i >= 0; i--) {
      const one = this.particles[i]!;
      one.phase += one.freq * dt;
      one.rot += one.spin * dt;
      // The sine term is the speed of a swing that carries the particle up to its sway to either
      // side of its path.
      one.x += (one.vx + Math.sin(one.phase) * one.sway * one.freq) * dt;
      one.y += one.vy * dt;
      // Drops are judged by the ground alone: they may start beyond the right limit, and replacing
      // one would leave an extra leaf behind.
      if (one.kind === 'drop') {
        if (one.y > this.around.height + 12) this.particles.splice(i, 1);
      } else if (this.isOut(one)) {
        this.particles[i] = this.remake();
      }
    }
  }

  draw(context: CanvasRenderingContext2D) {
    const { width, height } = this.around;
    context.clearRect(0, 0, width, height);
    // Painted before the particles, so that the clouds lie behind them.
    if (this.cloud > 0) {
      context.fillStyle = `rgba(52, 62, 84, ${(OVERCAST * this.cloud).toFixed(3)})`;
      context.fillRect(0, 0, width, height);
    }
    for (const one of this.particles) drawParticle(context, one, this.sprite);
  }

  private rain(dt: number) {
    if (this.shower > 0) {
      this.shower = Math.max(0, this.shower - dt);
      const chances = Math.round(this.around.width / 90);
      for (let i = 0; i < chances; i++) {
        // At 360 px there are 4 chances a step, about 88 drops a second. At the longest step the
        // chance is 1.1, so each one gives a drop.
        if (this.around.rng() < 22 * dt) this.particles.push(makeDrop(this.around));
      }
    } else if ((this.untilShower -= dt) <= 0) {
      this.shower = SHOWER;
      // Drawn already now, but it only runs down once the shower is over.
      this.untilShower = this.drawDrySpell();
    }
  }

  private drawDrySpell(): number {
    return 20 + 15 * this.around.rng();
  }

  private isOut({ x, y }: SeasonParticle): boolean {
    const { width, height } = this.around;
    // These limits lie beyond the places where new ones come in, -8 and height + 6; otherwise a
    // new one would be replaced at once.
    return y > height + 14 || y < -18 || x < -28 || x > width + 28;
  }

  /** Light comes up where it likes; everything else comes in from the edge. */
  private remake(): SeasonParticle {
    const one = makeParticle(this.around, false);
    if (one.kind === 'glint' || one.kind === 'firefly') one.y = this.around.rng() * this.around.height;
    return one;
  }
}
