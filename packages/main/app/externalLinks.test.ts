import { expect, it } from 'vitest';
import { openExternalLink } from './externalLinks.ts';

const refused = { success: false, error: 'Unsupported external-link protocol' };

it.each([
  ['https://example.com/a b', 'https://example.com/a%20b'],
  ['HTTPS://EXAMPLE.com', 'https://example.com/'],
  ['mailto:someone@example.com', 'mailto:someone@example.com'],
  ['http://localhost:8080/x', 'http://localhost:8080/x'],
  ['http://127.0.0.1', 'http://127.0.0.1/'],
  ['http://example.com', refused],
  ['http://[::1]/', refused],
  ['http://localhost.example.com', refused],
  ['file:///etc/passwd', refused],
  ['javascript:alert(1)', refused],
  ['/relative', { success: false, error: 'Invalid URL' }],
])('opens %s as %s', async (address, expected) => {
  const opened: string[] = [];
  const system = { openExternal: async (url: string) => void opened.push(url) };
  const result = await openExternalLink(system as never, address);
  expect(result.success ? opened[0] : result).toEqual(expected);
});
