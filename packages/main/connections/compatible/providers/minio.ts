/*
 * Covers MinIO servers that users run themselves. The endpoint is the address as typed, with path
 * style and us-east-1 unless the user gives a Region. With no domain of its own to look for,
 * `recognises` goes by the host name and counts every loopback address as MinIO.
 */
import { isLoopbackHost } from '../endpoint.ts';
import { supported, unsupported } from './capabilityStatus.ts';
import { selfHosted } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

export const minio: CompatibleProvider = {
  id: 'minio',
  label: 'MinIO',
  kind: 'self-hosted',
  input: 'origin',
  field: {
    label: 'MinIO origin',
    placeholder: 'https://minio.example.com',
    seed: 'http://127.0.0.1:9000',
  },
  documentationUrl: 'https://docs.min.io/community/minio-object-store/reference/s3-api-compatibility.html',
  sources: ['https://docs.min.io/community/minio-object-store/reference/s3-api-compatibility.html'],
  guidance: [
    'Path-style addressing is usually appropriate for local and private deployments.',
    'TLS, region, identity, and enabled APIs depend on the deployment.',
  ],
  limitations: [
    'Bucket and object ACLs are not supported; use bucket policies.',
    'Support varies by server release and administrator configuration.',
  ],
  capabilities: {
    versioning: supported(),
    objectLock: supported(),
    lifecycle: supported(),
    cors: unsupported('CORS is enabled for all origins by default; the bucket CORS API is not implemented.'),
    bucketPolicy: supported(),
    acl: unsupported(),
    tagging: supported(),
    website: unsupported('Use a reverse proxy such as Caddy or NGINX.'),
    presignedUrls: supported(),
    multipart: supported(),
  },
  recognises: ({ hostname }) => hostname.includes('minio') || isLoopbackHost(hostname),
  preset: selfHosted('us-east-1'),
};
