import { expect, it } from 'vitest';
import { explainSpoolFailure } from './spoolFile.ts';

it.each([
  [
    { code: 'ENOSPC', syscall: 'write' },
    "The disk with Corvane's own data is full. Free some space on the disk with /data, then retry the upload: it goes on from where it stopped.",
  ],
  [
    { code: 'EROFS', syscall: 'open' },
    'Corvane cannot write to its own folder /data. Give it the right to, then retry the upload.',
  ],
  // A firewall has refused the connection to the source.
  [{ code: 'EPERM', syscall: 'connect' }, 'It failed.'],
])('says what the user can do about the disk: %j', (fields, message) => {
  const error = Object.assign(new Error('It failed.'), fields);
  expect(explainSpoolFailure(error, '/data/one.spool')).toMatchObject({ message });
});
