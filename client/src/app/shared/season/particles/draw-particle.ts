/*
 * Paints one particle on a 2D canvas. The context is moved to the particle's place and given its
 * alpha and colour; then either the server's picture is drawn or the drawing for its kind is
 * looked up. A drawing may turn the context or change its alpha, shadow and styles freely, because
 * the state is saved before and restored after each particle.
 */
import type { ParticleKind, SeasonParticle } from './season-particle';

type Draw = (context: CanvasRenderingContext2D, particle: SeasonParticle) => void;

/** Each draws around the origin, in the particle's colour. */
const drawings: Record<ParticleKind, Draw> = {
  snow(context, { size, color, depth }) {
    // Only near flakes get a glow, which reaches further the bigger the flake is.
    if (depth === 1) {
      context.shadowColor = color;
      context.shadowBlur = size * 1.6;
    }
    disc(context, 0, 0, size);
  },
  leaf(context, { size: s, rot }) {
    context.rotate(rot);
    context.beginPath();
    context.moveTo(0, -s);
    context.quadraticCurveTo(0.95 * s, -0.2 * s, 0, s);
    context.quadraticCurveTo(-0.95 * s, -0.2 * s, 0, -s);
    context.fill();
    context.strokeStyle = 'rgba(80, 30, 5, 0.45)';
    context.lineWidth = Math.max(0.6, 0.1 * s);
    // The vein runs a little past the tip at s, which gives the leaf a short stalk.
    line(context, 0, -0.85 * s, 0, 1.05 * s);
  },
  petal(context, { size: s, rot }) {
    context.rotate(rot);
    context.beginPath();
    context.moveTo(0, -s);
    context.bezierCurveTo(1.1 * s, -0.7 * s, 0.9 * s, 0.6 * s, 0, s);
    context.bezierCurveTo(-0.9 * s, 0.6 * s, -1.1 * s, -0.7 * s, 0, -s);
    context.fill();
  },
  bubble(context, { size, alpha }) {
    context.lineWidth = 1;
    context.beginPath();
    context.arc(0, 0, size, 0, 2 * Math.PI);
    context.stroke();
    // The small light spot is fainter than the rim: with an alpha of 0.7 it gets 0.245.
    context.globalAlpha = 0.35 * alpha;
    disc(context, -0.35 * size, -0.35 * size, 0.28 * size);
  },
  glint(context, { size, phase }) {
    const twinkle = 0.5 + 0.5 * Math.sin(phase);
    // The star grows as it brightens: at size 2 it reaches 2.4 px when dark and 5.2 px at full
    // twinkle.
    const reach = 2 * size * (0.6 + 0.7 * twinkle);
    context.globalAlpha = 0.95 * twinkle;
    context.beginPath();
    context.moveTo(0, -reach);
    context.quadraticCurveTo(0, 0, reach, 0);
    context.quadraticCurveTo(0, 0, 0, reach);
    context.quadraticCurveTo(0, 0, -reach, 0);
    context.quadraticCurveTo(0, 0, 0, -reach);
    context.fill();
  },
  firefly(context, { size, phase, color }) {
    const glow = context.createRadialGradient(0, 0, 0, 0, 0, 4 * size);
    glow.addColorStop(0, color);
    glow.addColorStop(1, 'rgba(255, 226, 122, 0)');
    // The sum falls to -0.09 at the lowest point of the sine. The canvas ignores a negative alpha
    // and would keep the one set before, so the firefly would flash instead of going dark.
    context.globalAlpha = Math.max(0, 0.9 * (0.45 + 0.55 * Math.sin(1.3 * phase)));
    context.fillStyle = glow;
    disc(context, 0, 0, 4 * size);
  },
  drop(context, { size, vx }) {
    context.lineWidth = 1;
    // Leans the way the drop drifts: a vx of -34 puts the lower end 1.36 px to the left.
    line(context, 0, 0, vx * 0.04, size);
  },
};

export function drawParticle(
  context: CanvasRenderingContext2D,
  particle: SeasonParticle,
  sprite: HTMLImageElement | null,
) {
  const { kind, x, y, alpha, color, rot, size } = particle;
  context.save();
  context.globalAlpha = alpha;
  context.translate(x, y);
  // The other kinds keep their own drawings even when there is a picture.
  if (sprite && (kind === 'snow' || kind === 'leaf' || kind === 'petal')) {
    const side = size * 2.6;
    context.rotate(rot);
    context.drawImage(sprite, -side / 2, -side / 2, side, side);
  } else {
    // Both styles are set because some drawings fill and others stroke.
    context.fillStyle = context.strokeStyle = color;
    drawings[kind](context, particle);
  }
  context.restore();
}

function disc(context: CanvasRenderingContext2D, x: number, y: number, radius: number) {
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fill();
}

function line(context: CanvasRenderingContext2D, x: number, y: number, toX: number, toY: number) {
  context.beginPath();
  context.moveTo(x, y);
  context.lineTo(toX, toY);
  context.stroke();
}
