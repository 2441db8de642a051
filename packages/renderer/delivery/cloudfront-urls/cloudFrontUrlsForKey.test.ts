/*
 * Pins down how a key and the bucket's routes become addresses: encoding, the origin's folder, the
 * choice of behavior, and the order of the result. The route builder yields an enabled
 * distribution that sends everything to the origin, so a test overrides just what it is about.
 */
import type { BucketRoute } from '@corvane/bridge/delivery/bucketRoutes.ts';
import { expect, test } from 'vitest';
import { cloudFrontUrlsForKey } from './cloudFrontUrlsForKey.ts';

const route = (more: Partial<BucketRoute> = {}): BucketRoute => ({
  distributionId: 'E1',
  domainName: 'd1.cloudfront.net',
  aliases: [],
  enabled: true,
  originId: 'files',
  originPath: '',
  originKind: 'rest',
  behaviors: [],
  defaultTargetsOrigin: true,
  ...more,
});
const urls = (key: string, ...routes: BucketRoute[]) =>
  cloudFrontUrlsForKey(routes, key).map(({ url }) => url.replace('https://d1.cloudfront.net', ''));

// Segments are encoded one by one, so slashes survive and a percent sign in a key becomes %25.
// Keys that are empty, end in a slash or have a segment . or .. get no address; three dots are an
// ordinary name.
test.each([
  ['media/a b.png', '/media/a%20b.png'],
  ['1+1=2 & 100%?.txt', '/1%2B1%3D2%20%26%20100%25%3F.txt'],
  ['a%2Fb#c', '/a%252Fb%23c'],
  ['/docs//x', '//docs//x'],
  ["Grüße 🎉 (1)!*'~.txt", "/Gr%C3%BC%C3%9Fe%20%F0%9F%8E%89%20(1)!*'~.txt"],
  ['.../x', '/.../x'],
  ['a/../b', undefined],
  ['./b', undefined],
  ['a/..', undefined],
  ['folder/', undefined],
  ['', undefined],
])('the key %j has the path %j', (key, path) => {
  expect(urls(key, route())).toEqual(path ? [path] : []);
});

// The folder is trimmed to media, and cutting its 5 characters off media/a.png leaves /a.png. The
// slash after the folder must match as well, which rules out mediation.png.
test.each([
  ['/media/', 'media/a.png', '/a.png'],
  ['/media', 'media//a.png', '//a.png'],
  ['/media', 'mediation.png', undefined],
  ['/media', 'other/media/a.png', undefined],
])('an origin at %j serves the key %j as %j', (originPath, key, path) => {
  expect(urls(key, route({ originPath }))).toEqual(path ? [path] : []);
});

test('the first behavior that fits a path decides where it goes, and the default where none does', () => {
  const behaviors = [
    { pathPattern: '', targetsOrigin: true },
    { pathPattern: '*.mp4', targetsOrigin: false },
    { pathPattern: 'video/*', targetsOrigin: true },
    { pathPattern: '/v?/a.b', targetsOrigin: true },
  ];
  const isServed = (key: string) => urls(key, route({ behaviors, defaultTargetsOrigin: false })).length > 0;
  const keys = [
    'video/a.mp4',
    'video/a/b.MP4',
    'video/',
    'Video/a',
    'v1/a.b',
    'v12/a.b',
    'v1/aXb',
    'my/video/a',
  ];
  expect(keys.filter(isServed)).toEqual(['video/a/b.MP4', 'v1/a.b']);
});

test('lists each address once, first those that work', () => {
  // The disabled route comes first in the input and last in the result. The third route repeats
  // the address of the second, whose entry is kept.
  const off = route({ distributionId: 'E0', domainName: 'd0.cloudfront.net', enabled: false });
  const aliases = ['cdn.example.com', 'files.example.com'];
  expect(cloudFrontUrlsForKey([off, route({ aliases }), route({ originId: 'again' })], 'a')).toEqual([
    { url: 'https://cdn.example.com/a', distributionId: 'E1', enabled: true, isAlias: true },
    { url: 'https://files.example.com/a', distributionId: 'E1', enabled: true, isAlias: true },
    { url: 'https://d1.cloudfront.net/a', distributionId: 'E1', enabled: true, isAlias: false },
    { url: 'https://d0.cloudfront.net/a', distributionId: 'E0', enabled: false, isAlias: false },
  ]);
});
