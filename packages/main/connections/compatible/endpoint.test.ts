import { expect, it } from 'vitest';
import {
  normalizeCompatibleEndpoint,
  normalizeCompatibleRegion,
  unresolvedEndpointPlaceholder,
} from './endpoint.ts';

it.each([
  ['  HTTPS://S3.Example.com:443/ ', 'https://s3.example.com'],
  ['https://s3.example.com:9000?', 'https://s3.example.com:9000'],
  ['https://storage.example.com/storage/v1/s3/', 'https://storage.example.com/storage/v1/s3'],
  ['http://localhost:9000', 'http://localhost:9000'],
  ['http://[::1]:9000', 'http://[::1]:9000'],
])('reduces %s to its origin', (typed, endpoint) => {
  expect(normalizeCompatibleEndpoint(typed)).toEqual({ endpoint, forcePathStyle: true });
  expect(normalizeCompatibleEndpoint(typed, false)).toEqual({ endpoint, forcePathStyle: false });
});

it.each([
  [undefined, 'Endpoint must be a valid absolute URL'],
  ['s3.example.com', 'Endpoint must be a valid absolute URL'],
  ['ftp://s3.example.com', 'Endpoint must use HTTP or HTTPS'],
  ['https://key:secret@s3.example.com', 'Do not embed credentials in the endpoint URL'],
  ['https://s3.example.com/?region=eu', 'Endpoint cannot include a query string or fragment'],
  ['https://s3.example.com/#eu', 'Endpoint cannot include a query string or fragment'],
  ['https://s3.example.com/photos', 'Endpoint must be an origin without a path'],
  ['https://s3.example.com/storage/v1/S3', 'Endpoint must be an origin without a path'],
  ['https://s3.example.com/storage/v1/s3//', 'Endpoint must be an origin without a path'],
  ['http://s3.example.com', 'HTTPS is required except for a local loopback endpoint'],
  ['http://127.0.0.2', 'HTTPS is required except for a local loopback endpoint'],
  ['http://s3.localhost', 'HTTPS is required except for a local loopback endpoint'],
])('refuses %s', (typed, message) => {
  expect(() => normalizeCompatibleEndpoint(typed)).toThrow(new Error(message));
});

it('takes a signing Region of letters, digits and the signs between them', () => {
  const longest = `a${'._-'.repeat(20)}az`;
  expect([' AUTO ', 'us-east-1', 'a', longest].map(normalizeCompatibleRegion)).toEqual([
    'auto',
    'us-east-1',
    'a',
    longest,
  ]);
  for (const region of [undefined, '', 'eu-', '.eu', 'eu west', 'é', `a${longest}`]) {
    expect(() => normalizeCompatibleRegion(region)).toThrow('Signing Region may contain only');
  }
});

it.each([
  ['https://ACCOUNT_ID.r2.cloudflarestorage.com', 'ACCOUNT_ID'],
  ['https://s3.REGION', 'REGION'],
  ['https://s3.EU.example.com', null],
  ['https://s3.example.com', null],
  ['https://my-BUCKET.example.com', null],
])('finds the placeholder in %s', (typed, placeholder) => {
  expect(unresolvedEndpointPlaceholder(typed)).toBe(placeholder);
});
