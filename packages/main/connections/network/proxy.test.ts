import { expect, it } from 'vitest';
import {
  normalizeNoProxy,
  normalizeProxyUrl,
  proxyEnvFromEnvironment,
  proxyFor,
  redactProxyUrl,
} from './proxy.ts';

it.each([
  [' HTTP://Proxy.Example.com:80/ ', 'http://proxy.example.com'],
  ['https://proxy:8443', 'https://proxy:8443'],
  ['http://[::1]:3128', 'http://[::1]:3128'],
])('the proxy %j is kept as %s', (text, url) => expect(normalizeProxyUrl(text)).toBe(url));

it.each([
  ['proxy', 'Proxy must be an absolute URL such as http://proxy.example.com:8080'],
  ['http://', 'Proxy must be an absolute URL such as http://proxy.example.com:8080'],
  ['socks5://proxy:1080', 'Proxy URL must use http:// or https://'],
  ['proxy:8080', 'Proxy URL must use http:// or https://'],
  [
    'http://me@proxy:8080',
    'Do not store proxy credentials in the proxy URL. Set HTTPS_PROXY in the environment for authenticated proxies.',
  ],
  ['http://proxy:8080/path', 'Proxy URL must not include a path, query, or fragment.'],
  ['http://proxy:8080?a=b', 'Proxy URL must not include a path, query, or fragment.'],
])('the proxy %j is refused', (text, message) => expect(() => normalizeProxyUrl(text)).toThrow(message));

it('a list of hosts without a proxy is checked and joined', () => {
  expect(normalizeNoProxy(' *.local,,10.0.0.0/8\n[::1]:9000 , a-b ')).toBe(
    '*.local,10.0.0.0/8,[::1]:9000,a-b',
  );
  expect(normalizeNoProxy(Array(200).fill('a').join())).toHaveLength(399);
  expect(() => normalizeNoProxy(Array(201).fill('a').join())).toThrow(
    'NO_PROXY may contain at most 200 entries.',
  );
  for (const entry of ['a@b', 'é', 'a'.repeat(256)]) {
    expect(() => normalizeNoProxy(`local ${entry}`)).toThrow(`Invalid NO_PROXY entry: ${entry}`);
  }
});

it.each([
  ['http://me:secret@proxy:8080/secret?secret', 'http://[credentials]@proxy:8080'],
  ['http://proxy/', 'http://proxy'],
  ['me:secret@proxy:8080', '[unparseable proxy value]'],
  ['http://me:2024#secret@proxy:8080', '[unparseable proxy value]'],
  ['me secret', '[unparseable proxy value]'],
  [undefined, undefined],
])('the proxy %j is shown as %j', (value, shown) => expect(redactProxyUrl(value)).toBe(shown));

it('takes the proxies of an environment, those in capitals first', () => {
  const env = { HTTPS_PROXY: 'http://a', https_proxy: 'http://b', http_proxy: 'http://c', no_proxy: 'local' };
  expect(proxyEnvFromEnvironment(env)).toEqual({
    HTTPS_PROXY: 'http://a',
    HTTP_PROXY: 'http://c',
    NO_PROXY: 'local',
  });
  expect(proxyEnvFromEnvironment({ HTTPS_PROXY: '', NO_PROXY: 'local' })).toBeUndefined();
});

it.each([
  ['https://s3.test', 'http://a'],
  ['http://s3.test', 'http://b'],
  ['https://nas.local', undefined],
  ['https://local', undefined],
  ['https://photos.lan', undefined],
  ['https://lan', 'http://a'],
  ['https://store:9000', undefined],
  ['https://store', 'http://a'],
  ['https://notlocal', 'http://a'],
])('the proxy on the way to %s is %s', (address, proxy) => {
  const proxyEnv = { HTTPS_PROXY: 'http://a', HTTP_PROXY: 'http://b', NO_PROXY: '.Local, *.lan,store:9000' };
  expect(proxyFor(new URL(address), proxyEnv)).toBe(proxy);
});
