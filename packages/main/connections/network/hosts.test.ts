import { expect, it } from 'vitest';
import { hostInScope, isAwsOwnedHost } from './hosts.ts';

it.each([
  ['s3.us-east-1.amazonaws.com', true],
  ['S3.AMAZONAWS.COM.', true],
  ['s3.cn-north-1.amazonaws.com.cn', true],
  ['d-123.awsapps.com', true],
  ['s3.eusc-de-east-1.amazonaws.eu', true],
  ['portal.sso.eu-central-1.api.aws', true],
  ['notamazonaws.com', false],
  ['amazonaws.com.example.com', false],
  ['minio.local', false],
  ['', false],
])('%j belongs to AWS: %s', (host, owned) => expect(isAwsOwnedHost(host)).toBe(owned));

it.each([
  ['minio.local', 'MinIO.local.', true],
  ['photos.minio.local', 'minio.local', true],
  ['local', 'minio.local', false],
  ['evilminio.local', 'minio.local', false],
  ['10.0.0.1', '10.0.0.1', true],
  ['9.10.0.0.1', '10.0.0.1', false],
  ['::1', '[::1]', true],
  ['x.::1', '::1', false],
  ['', '', false],
  ['minio.local', undefined, false],
])('%j is in the scope of %j: %s', (host, scope, inScope) => expect(hostInScope(host, scope)).toBe(inScope));
