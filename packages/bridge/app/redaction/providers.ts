import { type MaskedHost, replaceAddresses } from './urls.ts';

/** A longer host name is replaced whole. */
const MAX_HOST_CHARS = 300;

interface Provider {
  /** The end of a host name that belongs to the service itself. */
  service: RegExp;
  /** What the labels before the service name. */
  labels: 'bucket' | 'account' | 'bucket and account' | 'portal';
}

const REGION = '[a-z\\d-]+';

const COMPAT_PROVIDERS: readonly Provider[] = [
  provider('(?:(?:eu|fedramp)\\.)?r2\\.cloudflarestorage\\.com', 'bucket and account'),
  provider('r2\\.dev', 'bucket'),
  provider(`(?:s3\\.${REGION}|f\\d+)\\.backblazeb2\\.com`, 'bucket'),
  provider(`s3\\.(?:${REGION}\\.)?wasabisys\\.com`, 'bucket'),
  provider('[a-z]{3}\\d\\.(?:cdn\\.)?digitaloceanspaces\\.com', 'bucket'),
  provider('storage\\.googleapis\\.com', 'bucket'),
  provider('[a-z]{2}-[a-z]+-\\d+\\.linodeobjects\\.com', 'bucket'),
  provider(`s3\\.${REGION}\\.scw\\.cloud`, 'bucket'),
  provider(`compat\\.objectstorage\\.${REGION}\\.oraclecloud\\.com`, 'account'),
  provider(`(?:awsapps\\.com|portal\\.${REGION}\\.app\\.aws)`, 'portal'),
];

const DOMAINS = [
  'cloudflarestorage.com',
  'r2.dev',
  'backblazeb2.com',
  'wasabisys.com',
  'digitaloceanspaces.com',
  'googleapis.com',
  'linodeobjects.com',
  'scw.cloud',
  'oraclecloud.com',
  'awsapps.com',
  'app.aws',
]
  .map((domain) => domain.replaceAll('.', '\\.'))
  .join('|');
const PROVIDER_DOMAIN = new RegExp(`(?:^|\\.)(?:${DOMAINS})(?![A-Za-z\\d-])`, 'gi');
const KNOWN_HOST_RE = new RegExp(`\\.(?:${DOMAINS}|amazonaws\\.com(?:\\.cn)?)$`, 'i');

/** Whether a host belongs to AWS or a provider whose addresses have rules of their own. */
export function isKnownHost(host: string): boolean {
  return KNOWN_HOST_RE.test(host);
}

/** Masks account, bucket and key in the addresses of compatible servers and of sign-in portals. */
export function redactProviderAddresses(text: string): string {
  return replaceAddresses(text, PROVIDER_DOMAIN, maskCompatibleUrl);
}

function provider(service: string, labels: Provider['labels']): Provider {
  return { service: new RegExp(`^(?:(.+?)\\.)?(${service})$`, 'i'), labels };
}

function maskCompatibleUrl(host: string): MaskedHost {
  if (host.length > MAX_HOST_CHARS) return { host: '[host]', path: 'bucket' };
  for (const { service, labels } of COMPAT_PROVIDERS) {
    const match = service.exec(host);
    if (!match) continue;
    const [, left, kept] = match;
    if (labels === 'portal') return { host: left ? `[sso-id].${kept}` : host, path: 'other' };
    if (!left) return { host, path: 'bucket' };
    if (labels === 'bucket') return { host: `[bucket].${kept}`, path: 'key' };
    const hasBucket = labels === 'bucket and account' && left.includes('.');
    return hasBucket
      ? { host: `[bucket].[account].${kept}`, path: 'key' }
      : { host: `[account].${kept}`, path: 'bucket' };
  }
  return { host, path: 'other' };
}
