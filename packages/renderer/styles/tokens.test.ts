/*
 * Reads the colour tokens out of the stylesheet's text and checks that the listed text colours
 * reach a contrast of 4.5 to 1 on their grounds in both themes. Names go in pairs to `contrast`,
 * which looks them up in `colours` and compares their `luminance`. A name that the pattern did not
 * find makes that lookup throw, so a renamed token fails the test, too.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

const css: string = readFileSync(new URL('./tokens.css', import.meta.url), 'utf8');

/**
 * Index 0 is the light theme and 1 the dark one. A token with a single colour has no `light`
 * match, so that colour stands for both.
 */
const colours = new Map(
  [...css.matchAll(/--color-([\w-]+): (?:light-dark\((#\w{6}), )?(#\w{6})/g)].map(([, name, light, dark]) => [
    name,
    [light ?? dark, dark] as [string, string],
  ]),
);

/** Relative luminance as WCAG 2 defines it. */
function luminance(hex: string): number {
  const [r, g, b] = [1, 3, 5].map((at) => {
    const part = Number.parseInt(hex.slice(at, at + 2), 16) / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

function contrast(text: string, ground: string, theme: number): number {
  // Sorted by luminance, so it does not matter which of the two is the text: black and white give
  // 1.05 / 0.05 = 21 either way.
  const [dark, light] = [text, ground]
    .map((name) => luminance(colours.get(name)![theme]!))
    .sort((a, b) => a - b) as [number, number];
  return (light + 0.05) / (dark + 0.05);
}

const grounds = ['canvas', 'surface', 'floating', 'hover', 'selected'];

test.each([
  ['ink', grounds],
  ['muted', grounds],
  ['accent', grounds],
  ...['success', 'warning', 'danger', 'info'].map(
    (outcome) => [outcome, ['canvas', 'surface', 'floating', `${outcome}-surface`]] as const,
  ),
  ['on-accent', ['accent', 'accent-hover']],
  ['on-destructive', ['destructive', 'destructive-hover']],
] as const)('%s can be read on %j, light and dark', (text, on) => {
  const poorest = Math.min(...on.flatMap((ground) => [0, 1].map((theme) => contrast(text, ground, theme))));
  expect(poorest).toBeGreaterThanOrEqual(4.5);
});
