/*
 * Describes Supabase Storage, both hosted and run on a server of the user's own. One field takes
 * either a project ref or a URL, and the preset chooses between them by the scheme. Both ways end
 * in SUPABASE_S3_PATH, which recognises also looks for, so an endpoint built here is found again.
 */
import { isLoopbackHost, SUPABASE_S3_PATH, withoutTrailingSlash } from '../endpoint.ts';
import { supported, unsupported } from './capabilityStatus.ts';
import { checked } from './presets.ts';
import type { CompatibleProvider } from './provider.ts';

export const supabase: CompatibleProvider = {
  id: 'supabase',
  label: 'Supabase Storage',
  kind: 'hosted',
  input: 'project-ref',
  field: {
    label: 'Supabase project ref (or local API URL)',
    placeholder: 'abcdefghijklmnopqrst',
    seed: '',
  },
  regionField: { label: 'Project region', placeholder: 'us-east-1', seed: 'us-east-1' },
  documentationUrl: 'https://supabase.com/docs/guides/storage/s3/compatibility',
  sources: [
    'https://supabase.com/docs/guides/storage/s3/compatibility',
    'https://supabase.com/docs/guides/storage/s3/authentication',
  ],
  guidance: [
    'Enable the S3 connection in Storage Settings and create S3 access keys there.',
    "Supabase requires path-style requests and the project's region.",
  ],
  limitations: [
    'Versioning, Object Lock, lifecycle, CORS, ACLs, tagging, website and storage classes are not implemented.',
  ],
  capabilities: {
    versioning: unsupported(),
    objectLock: unsupported(),
    lifecycle: unsupported(),
    cors: unsupported(),
    acl: unsupported(),
    tagging: unsupported(),
    website: unsupported(),
    storageClasses: unsupported(),
    presignedUrls: supported(),
    multipart: supported(),
    flexibleChecksums: unsupported(),
  },
  /** By the path too, because a project can run on the user's own server. */
  recognises: ({ hostname, pathname }) =>
    hostname.endsWith('.storage.supabase.co') || withoutTrailingSlash(pathname) === SUPABASE_S3_PATH,
  preset({ value, typed, region }) {
    // Must come before the check of the project ref, whose pattern has no room for a colon or
    // slash and would turn a URL down.
    if (/^https?:\/\//i.test(typed)) {
      const { origin, hostname } = new URL(typed);
      return {
        endpoint: origin + SUPABASE_S3_PATH,
        region: region || (isLoopbackHost(hostname) ? 'local' : 'us-east-1'),
        forcePathStyle: true,
      };
    }
    // The ref becomes a label of the host name, hence no dots, hyphens or capitals.
    const project = checked(
      value,
      /^[a-z0-9]{8,40}$/,
      'Enter the Supabase project ref (letters and numbers from your project URL)',
    );
    return {
      endpoint: `https://${project}.storage.supabase.co${SUPABASE_S3_PATH}`,
      region: region || 'us-east-1',
      forcePathStyle: true,
    };
  },
};
