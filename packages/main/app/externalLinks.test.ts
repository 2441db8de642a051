import { expect, it } from 'vitest';
import { openExternalLink } from './externalLinks.ts';

const refused = { success: false, error: 'Unsupported external-link protocol' };

it.each([
  ['https://example.com/a b', 'https://example.com/a%20b'],
  ['HTTPS://EXAMPLE.com', 'https://example.com/'],
  ['mailto:someone@example.com', 'mailto:someone@example.com'],
  ['http://localhost:8080/x', 'http://localhost:8080/x'],
  ['http://127.0.0.1', 'http://127.0.0.1/'],
  [
    'http://www.shop.example.s3-website-us-east-1.amazonaws.com',
    'http://www.shop.example.s3-website-us-east-1.amazonaws.com/',
  ],
  [
    'http://shop.s3-website.cn-north-1.amazonaws.com.cn/',
    'http://shop.s3-website.cn-north-1.amazonaws.com.cn/',
  ],
  ['http://shop.s3-website.eu-central-1.amazonaws.com/login', refused],
  ['http://shop.s3-website.eu-central-1.amazonaws.com:8080', refused],
  ['http://shop@shop.s3-website.eu-central-1.amazonaws.com', refused],
  ['http://shop.s3-website.eu-central-1.amazonaws.com.example.com', refused],
  ['http://shop.s3-website.eu-central-1.example.com', refused],
  ['http://shop.s3-website.cn-north-1.amazonaws.com', refused],
  ['http://shop.s3.eu-west-1.amazonaws.com', refused],
  ['http://.s3-website..amazonaws.com', refused],
  ['http://nas.local:9000/photos/dropzones/a.html', 'http://nas.local:9000/photos/dropzones/a.html'],
  ['http://photos.nas.local:9000/a.html', 'http://photos.nas.local:9000/a.html'],
  ['http://nas.local/a.html', refused],
  ['http://nas.local:9000@example.com/', refused],
  ['http://example.com', refused],
  ['http://[::1]/', refused],
  ['http://localhost.example.com', refused],
  ['file:///etc/passwd', refused],
  ['javascript:alert(1)', refused],
  ['/relative', { success: false, error: 'Invalid URL' }],
])('opens %s as %s', async (address, expected) => {
  const opened: string[] = [];
  const system = { openExternal: async (url: string) => void opened.push(url) };
  const result = await openExternalLink(system as never, address, 'http://nas.local:9000');
  expect(result.success ? opened[0] : result).toEqual(expected);
});
