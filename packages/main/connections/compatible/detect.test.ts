import {
  AWS_ONLY_CAPABILITIES,
  PROVIDER_CAPABILITIES,
} from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { expect, it } from 'vitest';
import { detectCompatibleProvider } from './detect.ts';

it.each([
  // A service's own host decides, whatever the user chose.
  ['https://0123.r2.cloudflarestorage.com', undefined, 'cloudflare-r2', 'detected'],
  ['https://0123.eu.r2.cloudflarestorage.com', 'minio', 'cloudflare-r2-eu', 'detected'],
  ['https://s3.gra.perf.cloud.ovh.net', undefined, 'ovhcloud', 'detected'],
  ['https://photos.gateway.storjshare.io', undefined, 'storj', 'detected'],
  ['http://localhost:54321/storage/v1/s3', 'minio', 'supabase', 'detected'],
  ['https://notbackblazeb2.com', undefined, 'custom', 'custom'],
  // Then the user's choice, for servers with an address of their own.
  ['http://127.0.0.1:9000', 'rustfs', 'rustfs', 'selected'],
  ['https://x1y2.example.com', 'idrive-e2', 'idrive-e2', 'selected'],
  ['https://s3.example.com', 'wasabi', 'custom', 'custom'],
  ['https://s3.example.com', 'custom', 'custom', 'custom'],
  // Then names and ports that are usual for a server.
  ['https://192.0.2.7:3900', undefined, 'garage', 'detected'],
  ['http://localhost:8333', undefined, 'seaweedfs', 'detected'],
  ['https://rustfs.example.com', undefined, 'rustfs', 'detected'],
  ['https://s3-ceph.example.com', undefined, 'ceph-rgw', 'detected'],
  ['https://cephalopod.example.com', undefined, 'custom', 'custom'],
  ['http://[::1]:9000', undefined, 'minio', 'detected'],
  ['https://s3.example.com:9000', undefined, 'custom', 'custom'],
  ['no address', undefined, 'custom', 'custom'],
])('tells who is behind %s when the user chose %s', (endpoint, hint, id, confidence) => {
  expect(detectCompatibleProvider(endpoint, hint)).toMatchObject({ id, confidence });
});

it('tells all that is known of a provider', () => {
  const unknown = PROVIDER_CAPABILITIES.map((name) => [name, { status: 'unknown' }]);
  const awsOnly = AWS_ONLY_CAPABILITIES.map((name) => [
    name,
    { status: 'unsupported', note: 'Requires AWS-only services.' },
  ]);
  const custom = detectCompatibleProvider('https://s3.example.com');
  expect(Object.entries(custom.capabilities)).toEqual([...unknown, ...awsOnly]);
  expect(custom).toMatchObject({
    label: 'Custom S3-compatible service',
    kind: 'custom',
    limitations: [
      'S3-compatible does not mean every AWS S3 API or header is implemented.',
      'IAM and Access Analyzer',
      'CloudTrail and Cost Explorer',
      'S3 Control, Storage Lens, Tables, Vectors, and Access Grants',
    ],
    checksumPolicy: {
      requestChecksumCalculation: 'WHEN_REQUIRED',
      responseChecksumValidation: 'WHEN_REQUIRED',
      legacyContentMd5: true,
    },
  });
  expect(detectCompatibleProvider('https://s3.us-west-004.backblazeb2.com').capabilities).toMatchObject({
    versioning: { status: 'partial', note: 'Buckets are versioned by default.' },
    cors: { status: 'unknown' },
    multipart: { status: 'supported' },
  });
});

it('hands out copies', () => {
  const changed = detectCompatibleProvider('http://localhost:9000');
  changed.guidance.length = 0;
  changed.sources.push('https://example.com');
  changed.capabilities.acl.status = 'supported';
  const { guidance, sources, capabilities } = detectCompatibleProvider('http://localhost:9000');
  expect([guidance.length, sources.length, capabilities.acl.status]).toEqual([2, 1, 'unsupported']);
});
