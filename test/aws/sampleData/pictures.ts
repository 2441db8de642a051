/*
 * Computes pictures from formulas: each drawing function hands `drawPng` a size and a function
 * that gives the colour at a point, often blended by `mix`. Nothing is random, so a picture comes
 * out the same each time; `shape` merely shifts the waves.
 */
import { type Colour, drawPng } from './png.ts';

/** The pictures of a small photo studio, by their keys. Each is drawn when it is called for. */
export const pictures: Record<string, () => Promise<Buffer>> = {
  '2026/Lofoten/Evening over the fjord.png': () => drawHills(1, [250, 150, 90], [90, 50, 90]),
  '2026/Lofoten/First frost.png': () => drawHills(4, [225, 235, 245], [70, 100, 130]),
  '2026/Lofoten/Blaue Stunde über Å.png': () => drawHills(7, [110, 150, 220], [20, 30, 70]),
  '2026/Lofoten/Northern lights 🌌.png': () => drawNorthernLights(2),
  '2026/Lofoten/Northern lights 🌌 (2).png': () => drawNorthernLights(5),
  '2026/Schwarzwald/Morning mist.png': () => drawHills(11, [235, 225, 205], [40, 80, 60]),
  '2026/Schwarzwald/Tannen + Nebel.png': () => drawHills(14, [190, 205, 200], [25, 55, 45]),
  '2025/Dunes at noon.png': () => drawHills(17, [150, 200, 240], [215, 165, 95]),
  '2025/Heather in bloom.png': () => drawHills(20, [245, 215, 225], [130, 60, 120]),
  'Wallpapers/Bathroom tiles.png': () => drawTiles([235, 240, 240], [40, 120, 140]),
  'Wallpapers/Terracotta.png': () => drawTiles([240, 220, 195], [190, 90, 60]),
  'logo.png': drawLogo,
};

/** The studio's star on a transparent ground. */
export function drawLogo(): Promise<Buffer> {
  return drawPng(256, 256, (x, y) => {
    const [dx, dy] = [x - 127.5, y - 127.5];
    // The radius swings between 25 and 115 five times around the centre, which makes five points
    // that stay within the 256 pixels.
    const edge = 70 + 45 * Math.cos(5 * Math.atan2(dy, dx));
    // Opacity rises over two pixels for a smooth edge: 0 on the edge, 128 one pixel inside, then
    // capped at 255.
    return [20, 140, 130, Math.max(0, Math.min(255, (edge - Math.hypot(dx, dy)) * 128))];
  });
}

/** Four ridges of hills, from the sky's colour in the distance to the ground's in front. */
function drawHills(shape: number, sky: Colour, ground: Colour): Promise<Buffer> {
  const [width, height] = [600, 400];
  // The height of each ridge per column, worked out once. The ridges lie around 160, 220, 280 and
  // 340 and sway by up to 32, so neighbours can cross.
  const ridges = [0, 1, 2, 3].map((ridge) =>
    Array.from(
      { length: width },
      (_, x) =>
        height * (0.4 + 0.15 * ridge) +
        25 * Math.sin(x / (70 + 9 * ridge) + shape * (ridge + 1)) +
        7 * Math.sin(x / 17 + shape + ridge),
    ),
  );
  const colours = ridges.map((_, ridge) => mix(sky, ground, (ridge + 1) / ridges.length));
  return drawPng(width, height, (x, y) => {
    // `y` grows downwards, so the last ridge whose edge is above the point is the nearest and
    // hides those behind it; -1 means sky.
    const ridge = ridges.findLastIndex((edge) => y > edge[x]!);
    if (ridge >= 0) return colours[ridge]!;
    const sun = Math.hypot(x - 440, y - 90) < 28;
    return sun ? [255, 244, 214] : mix(sky, [255, 255, 255], (0.5 * y) / height);
  });
}

function drawNorthernLights(shape: number): Promise<Buffer> {
  const [width, height] = [600, 400];
  return drawPng(width, height, (x, y) => {
    const wave = 150 + 45 * Math.sin(x / 80 + shape) + 15 * Math.sin(x / 19 + shape);
    // The light is 1 on the wave and fades slowly above it, to 0.37 after 70 pixels, but within a
    // few pixels below.
    const light = y < wave ? Math.exp((y - wave) / 70) : Math.exp((wave - y) / 12);
    // Scatters stars by position alone, on roughly 0.12% of the points; `shape` plays no part, so
    // both pictures have the same stars.
    const star = Math.abs(Math.sin(x * 12.9898 + y * 78.233) * 43758.5453) % 1 > 0.9988;
    return star ? [255, 255, 255] : mix([8, 12, 40], [90, 250, 170], light * 0.9);
  });
}

function drawTiles(light: Colour, dark: Colour): Promise<Buffer> {
  return drawPng(480, 480, (x, y) => {
    const [dx, dy] = [(x % 60) - 30, (y % 60) - 30];
    const odd = (Math.floor(x / 60) + Math.floor(y / 60)) % 2 === 1;
    // True when a point is inside the diamond of an odd tile or outside that of an even one. The
    // middle of the first tile is inside and even, so it is dark; its corners are light.
    return Math.abs(dx) + Math.abs(dy) < 26 === odd ? light : dark;
  });
}

function mix(from: Colour, to: Colour, share: number): Colour {
  // A share of 0 gives `from`, 1 gives `to`. Results may be fractions, and are capped at 255.
  const part = (index: 0 | 1 | 2) => Math.min(255, from[index] + (to[index] - from[index]) * share);
  return [part(0), part(1), part(2)];
}
