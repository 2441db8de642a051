import { readLinkAddress } from '@corvane/bridge/app/linkAddress.ts';

/** A place in the program that a link leads to. What the link does not name is empty. */
export interface DeepLink {
  bucket: string;
  /** The folder's prefix. */
  prefix: string;
  /** What a saved profile is called. */
  profile: string;
  region: string;
}

/** Writes the link to a bucket, or to a folder in it. Fails without a bucket. */
export function buildDeepLink({ bucket, ...rest }: Pick<DeepLink, 'bucket'> & Partial<DeepLink>): string {
  if (!bucket.trim()) throw new Error('Select a bucket before copying a deep link');
  const query = new URLSearchParams();
  for (const name of ['prefix', 'profile', 'region'] as const) {
    const value = rest[name];
    if (value) query.set(name, value);
  }
  const address = `ondrith-corvane://bucket/${encodeURIComponent(bucket)}`;
  return query.size > 0 ? `${address}?${query}` : address;
}

/** Whether a link can name this Region. Compatible servers have others, and some at AWS are called otherwise. */
export function isLinkRegion(region: string): boolean {
  return /^[a-z]{2}(-gov)?-[a-z]+-\d$/.test(region);
}

/** Reads a link. Fails with what is wrong with it. */
export function parseDeepLink(text: string): DeepLink {
  const url = readLinkAddress(text);
  if (!url) throw new Error('Unsupported Corvane link');
  const parameter = (name: string) => url.searchParams.get(name) ?? '';
  const link = {
    bucket: url.host === 'bucket' ? bucketOfPath(url.pathname) : parameter('bucket'),
    prefix: parameter('prefix'),
    profile: parameter('profile'),
    region: parameter('region'),
  };
  if (link.bucket && !isBucketName(link.bucket)) throw new Error('Deep link contains an invalid bucket name');
  if (url.host === 'bucket' && !link.bucket) throw new Error('Deep link does not contain a bucket name');
  if (!isLine(link.prefix, 1024) || link.prefix.startsWith('/'))
    throw new Error('Deep link contains an invalid prefix');
  if (!isLine(link.profile, 128)) throw new Error('Deep link contains an invalid profile');
  if (link.region && !isLinkRegion(link.region)) throw new Error('Deep link contains an invalid region');
  return link;
}

function bucketOfPath(path: string): string {
  try {
    return decodeURIComponent(path.slice(1));
  } catch {
    throw new Error('Deep-link bucket encoding is invalid');
  }
}

function isBucketName(name: string): boolean {
  return /^[a-z0-9][a-z0-9.-]{1,61}[a-z0-9]$/.test(name) && !name.includes('..');
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is looked for
const controlCharacters = /[\0-\x1f]/;

function isLine(text: string, longest: number): boolean {
  return text.length <= longest && !controlCharacters.test(text);
}
