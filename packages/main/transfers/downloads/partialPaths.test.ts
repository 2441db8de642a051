/*
 * Checks that partial file names fit the limit and stay distinct.
 */
import { basename } from 'node:path';
import { expect, it } from 'vitest';
import { downloadPartialPaths } from './partialPaths.ts';

const namesBeside = (name: string) =>
  Object.values(downloadPartialPaths(`/films/${name}`, 'linux')).map((path) => basename(path));

it('finds a possible name of its own for the partial file of each destination', () => {
  expect(namesBeside('film.mp4')).toEqual(['film.mp4.mirelo-part', 'film.mp4.mirelo-part.json']);
  // 127 letters of two bytes and a digit fill all 255 bytes, so no suffix fits, and only the
  // digest of the full name tells the two apart.
  const long = ['1', '2'].flatMap((end) => namesBeside(`${'ü'.repeat(127)}${end}`));
  expect(new Set(long).size).toBe(4);
  for (const name of long) {
    expect(name).toMatch(/^ü{100,}-[0-9a-f]{12}\.mirelo-part(\.json)?$/);
    expect(Buffer.byteLength(name)).toBeLessThanOrEqual(255);
  }
});
