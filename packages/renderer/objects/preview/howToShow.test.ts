/*
 * Checks the order of choice: video is tried before audio, so sound.ogg becomes a video by its
 * extension although its stated type is audio. A dot in a folder's name, as in v1.2/report, makes
 * no extension.
 */
import { expect, test } from 'vitest';
import { howToShow } from './howToShow.ts';

test.each([
  ['a/photo.JPG', 'application/octet-stream', 'image', 'image/jpeg'],
  ['photo', 'image/png', 'image', 'image/png'],
  // A drawing that calls itself a text is an image all the same.
  ['logo.svg', 'text/plain', 'image', 'image/svg+xml'],
  ['film.mkv', 'application/octet-stream', 'video', 'video/x-matroska'],
  ['sound.ogg', 'audio/ogg', 'video', 'video/ogg'],
  ['sound.mp3', 'audio/mpeg', 'audio', 'audio/mpeg'],
  ['page.html', 'text/html', 'text', 'text/html'],
  ['v1.2/report', 'application/pdf', 'other', 'application/pdf'],
  ['constructor', undefined, 'other', ''],
])('shows %s of type %s as %s', (key, mime, kind, type) => {
  expect(howToShow(key, { mime })).toEqual({ kind, type });
});
