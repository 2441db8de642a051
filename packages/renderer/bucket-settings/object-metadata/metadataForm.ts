import type {
  ContentHeaders,
  MetadataChange,
  ObjectMetadata,
} from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import { carryOverPairs, type Pair } from '@corvane/bridge/bucket-settings/pairs.ts';

/** The headers that an object is served with, as the form has them. */
export const contentHeaders = {
  contentType: { label: 'Content-Type', placeholder: 'application/octet-stream' },
  contentDisposition: { label: 'Content-Disposition', placeholder: 'attachment; filename=...' },
  cacheControl: { label: 'Cache-Control', placeholder: 'max-age=86400' },
  contentEncoding: { label: 'Content-Encoding', placeholder: 'gzip' },
  contentLanguage: { label: 'Content-Language', placeholder: 'en-US' },
} satisfies Record<keyof ContentHeaders, object>;

export const headerNames = Object.keys(contentHeaders) as (keyof ContentHeaders)[];

/** What is typed in the dialog. */
export interface MetadataForm {
  headers: Record<keyof ContentHeaders, string>;
  pairs: readonly Pair[];
}

/** What the user has changed of an object, with the object as it was then. */
export interface MetadataEdits {
  found: ObjectMetadata;
  form: MetadataForm;
}

export function toForm(found: ObjectMetadata): MetadataForm {
  const headers = headerNames.map((name) => [name, found[name] ?? '']);
  return {
    headers: Object.fromEntries(headers),
    pairs: Object.entries(found.userMetadata).map(([key, value]) => ({ key, value })),
  };
}

/** S3 takes keys in any case and tells them in small letters. */
const nameOf = ({ key }: Pair) => key.trim().toLowerCase();
const isEmpty = ({ key, value }: Pair) => !key.trim() && !value;

function toUserMetadata(pairs: readonly Pair[]): Record<string, string> {
  return Object.fromEntries(pairs.filter((pair) => nameOf(pair)).map((pair) => [nameOf(pair), pair.value]));
}

/** What has to be saved, or undefined when that is nothing. What is left out stays as it is. */
export function changeOf({ found, form }: MetadataEdits): MetadataChange | undefined {
  const change: MetadataChange = {};
  for (const name of headerNames) {
    const text = form.headers[name].trim();
    if (text !== (found[name] ?? '')) change[name] = text;
  }
  const userMetadata = toUserMetadata(form.pairs);
  if (differingKeys(userMetadata, found.userMetadata).length) change.userMetadata = userMetadata;
  return Object.keys(change).length ? change : undefined;
}

function differingKeys(some: Record<string, string>, others: Record<string, string>): string[] {
  return Object.keys({ ...some, ...others }).filter((key) => some[key] !== others[key]);
}

/** Why a text cannot be the value of a header. */
export function headerFault(text: string): string | undefined {
  if (/^[ -~]*$/.test(text)) return undefined;
  return 'HTTP headers have no accents and no letters but the English ones.';
}

/** What S3 would not take, or would lose: of each header, and of each pair by its place. */
export function faultsOf({ found, form }: MetadataEdits) {
  const headers: Partial<Record<keyof ContentHeaders, string>> = {};
  for (const name of headerNames) {
    const text = form.headers[name];
    const fault = text === (found[name] ?? '') ? undefined : headerFault(text);
    if (fault) headers[name] = fault;
  }
  const names = form.pairs.map(nameOf);
  const pairs = form.pairs.map((pair, index) => {
    if (isEmpty(pair)) return undefined;
    const name = names[index]!;
    if (!name) return 'This value has no key.';
    if (!/^[\w!#$%&'*+.^`|~-]+$/.test(name))
      return 'A key has no blanks and no accents: use letters, digits, “-”, “_” and “.”.';
    if (names.indexOf(name) < index)
      return `“${name}” is there twice. S3 does not tell capital letters from small ones.`;
    return undefined;
  });
  return { headers, pairs, isFine: !Object.keys(headers).length && !pairs.some(Boolean) };
}

/** Whether these are two readings of an object that nobody has written in between. */
export function isSameObject(one: ObjectMetadata, other: ObjectMetadata): boolean {
  return (
    one.eTag === other.eTag && one.lastModified === other.lastModified && one.versionId === other.versionId
  );
}

/** Brings the user's changes over to the object as it is now: what he has not touched is as others have made it. */
export function carryOver({ found: before, form }: MetadataEdits, now: ObjectMetadata): MetadataEdits {
  const headers = { ...form.headers };
  for (const name of headerNames) {
    if (headers[name] === (before[name] ?? '')) headers[name] = now[name] ?? '';
  }
  const pairs = carryOverPairs(form.pairs, toForm(before).pairs, toForm(now).pairs, nameOf);
  return { found: now, form: { headers, pairs } };
}

/** What others have changed, too, and would lose by the user's changes: each name with what it has now. */
export function overruled({ found: before, form }: MetadataEdits, now: ObjectMetadata): Pair[] {
  const change = changeOf({ found: before, form }) ?? {};
  const headers = headerNames.filter(
    (name) => change[name] !== undefined && now[name] !== before[name] && (now[name] ?? '') !== change[name],
  );
  const wanted = change.userMetadata ?? before.userMetadata;
  const pairs = differingKeys(wanted, before.userMetadata).filter(
    (key) => now.userMetadata[key] !== before.userMetadata[key] && now.userMetadata[key] !== wanted[key],
  );
  return [
    ...headers.map((name) => ({ key: contentHeaders[name].label, value: now[name] ?? '' })),
    ...pairs.map((key) => ({ key, value: now.userMetadata[key] ?? '' })),
  ];
}
