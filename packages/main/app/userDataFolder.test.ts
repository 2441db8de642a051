/*
 * Checks which folder wins: one named in the arguments beats both defaults, a relative one is
 * resolved against the working directory, and an option without a value falls back to the default.
 */
import { resolve } from 'node:path';
import { expect, it } from 'vitest';
import { userDataFolder } from './userDataFolder.ts';

it.each([
  [false, [], '/data/Corvane'],
  [true, [], '/data/Mirelo'],
  [true, ['--user-data-dir=/own'], '/own'],
  [false, ['x', '--user-data-dir', 'beside'], resolve('beside')],
  [true, ['--user-data-dir'], '/data/Mirelo'],
  [true, ['--user-data-dir='], '/data/Mirelo'],
  [true, ['--user-data-directory=/own'], '/data/Mirelo'],
])('installed: %s, with %j: %s', (packaged, args, folder) => {
  expect(userDataFolder({ name: 'Corvane', packaged, args, appData: '/data' })).toBe(folder);
});
