import { expect, it } from 'vitest';
import { fixPath } from './fixPath.ts';

it.each([
  [
    'darwin',
    '/usr/bin:/bin:/usr/sbin:/sbin',
    '/Users/dev/bin:/Users/dev/.local/bin:/opt/local/bin:/opt/homebrew/bin:/usr/local/bin:/usr/bin:/bin:/usr/sbin:/sbin',
  ],
  [
    // A folder below another one does not stand for it.
    'darwin',
    '/opt/local/bin/tools:/usr/bin:/bin:/usr/sbin:/sbin:/usr/local/bin:/opt/homebrew/bin:/Users/dev/bin',
    '/Users/dev/.local/bin:/opt/local/bin:/opt/local/bin/tools:/usr/bin:/bin:/usr/sbin:/sbin:/usr/local/bin:/opt/homebrew/bin:/Users/dev/bin',
  ],
  [
    'win32',
    'C:\\Windows\\system32',
    'C:\\Windows\\system32;C:\\Program Files\\Amazon\\AWSCLIV2;C:\\Program Files (x86)\\Amazon\\AWSCLIV2',
  ],
  ['linux', '/usr/bin', '/usr/bin'],
] as const)('on %s makes of %s', (platform, before, after) => {
  const env: NodeJS.ProcessEnv = { PATH: before, HOME: '/Users/dev' };
  fixPath(platform, env);
  expect(env.PATH).toBe(after);
});
