/*
 * Takes an IDrive e2 endpoint as copied from the dashboard, together with its Region, and checks
 * both. The address cannot be built from a region as with other hosted services, so `preset` leans
 * on the general endpoint check and adds stricter rules of its own.
 */
import { normalizeCompatibleEndpoint } from '../endpoint.ts';
import { supported } from './capabilityStatus.ts';
import type { CompatibleProvider } from './provider.ts';

/** Every user has an endpoint of their own, so no host name tells the provider. */
export const idriveE2: CompatibleProvider = {
  id: 'idrive-e2',
  label: 'IDrive e2',
  kind: 'hosted',
  input: 'origin',
  field: {
    label: 'IDrive e2 endpoint from your dashboard',
    placeholder: 'https://<your-endpoint>',
    seed: '',
  },
  documentationUrl: 'https://www.idrive.com/e2/',
  sources: ['https://www.idrive.com/e2/', 'https://www.idrive.com/s3-storage-e2/guides'],
  guidance: [
    'Copy the endpoint shown for the enabled region in the IDrive e2 dashboard; it is unique per user.',
    'Use the Region shown next to that endpoint as the signing Region.',
  ],
  limitations: [
    'IDrive e2 does not publish a per-operation compatibility matrix; features other than versioning and Object Lock are untested.',
  ],
  capabilities: {
    versioning: supported(),
    objectLock: supported(),
  },
  preset({ typed, region }) {
    const address = /^https?:\/\//i.test(typed) ? typed : `https://${typed}`;
    const { endpoint } = normalizeCompatibleEndpoint(address);
    if (!endpoint.startsWith('https://')) throw new Error('IDrive e2 endpoints use HTTPS');
    // There is no default to fall back on, since the host name does not tell the Region.
    if (!region?.trim()) throw new Error('Enter the Region shown next to your IDrive e2 endpoint');
    return { endpoint, region, forcePathStyle: false };
  },
};
