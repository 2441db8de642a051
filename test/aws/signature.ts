import { createHash, createHmac } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

/** What a request says of its signature (AWS Signature Version 4), in its headers or in a presigned URL. */
export interface Signature {
  accessKeyId: string;
  region: string;
  service: string;
  /** The day, Region, service and "aws4_request": the key is made for these. */
  scope: string[];
  time: string;
  signedHeaders: string[];
  value: string;
  sessionToken: string | undefined;
  /** When a presigned URL runs out. */
  expires: Date | undefined;
}

/** The path and the query, both as they were sent. */
export function splitUrl(request: IncomingMessage): [path: string, search: string] {
  const [path = '/', search = ''] = request.url!.split(/\?(.*)/s);
  return [path, search];
}

export function readSignature(request: IncomingMessage): Signature | undefined {
  const query = new URLSearchParams(splitUrl(request)[1]);
  const header = (name: string) => request.headers[name]?.toString();
  const [, credential = query.get('X-Amz-Credential'), signed, value] =
    /^AWS4-HMAC-SHA256 Credential=(.+?), *SignedHeaders=(.+?), *Signature=(\w+)/.exec(
      header('authorization') ?? '',
    ) ?? [];
  if (!credential) return undefined;
  const [accessKeyId = '', ...scope] = credential.split('/');
  const time = query.get('X-Amz-Date') ?? header('x-amz-date') ?? '';
  return {
    accessKeyId,
    region: scope[1] ?? '',
    service: scope[2] ?? '',
    scope,
    time,
    signedHeaders: (signed ?? query.get('X-Amz-SignedHeaders') ?? '').split(';'),
    value: value ?? query.get('X-Amz-Signature') ?? '',
    sessionToken: query.get('X-Amz-Security-Token') ?? header('x-amz-security-token'),
    expires: query.has('X-Amz-Expires')
      ? new Date(readTime(time) + Number(query.get('X-Amz-Expires')) * 1000)
      : undefined,
  };
}

/** Whether the signature was made with this secret. The body is needed only where no header gives its hash. */
export function isSignedWith(
  secret: string,
  signature: Signature,
  request: IncomingMessage,
  body: string | Buffer = '',
): boolean {
  const [path, search] = splitUrl(request);
  const payload =
    request.headers['x-amz-content-sha256'] ??
    (signature.expires && signature.service === 's3' ? 'UNSIGNED-PAYLOAD' : sha256(body));
  const headers = signature.signedHeaders.map((name) => {
    const values = request.headersDistinct[name] ?? [];
    return `${name}:${values.map((value) => value.trim().replace(/ +/g, ' ')).join(',')}`;
  });
  const key = signature.scope.reduce<string | Buffer>((made, part) => hmac(made, part), `AWS4${secret}`);
  // S3 signs the path with plain slashes, also when they are sent encoded. The other services encode it once more.
  return [path, path.replaceAll('%2F', '/'), path.split('/').map(encode).join('/')].some((signedPath) => {
    const signed = [
      request.method,
      signedPath,
      canonicalQuery(search),
      ...headers,
      '',
      signature.signedHeaders.join(';'),
      payload,
    ].join('\n');
    // Signed are the bytes of headers, of which Node.js makes a letter each.
    const hash = sha256(Buffer.from(signed, 'latin1'));
    const text = ['AWS4-HMAC-SHA256', signature.time, signature.scope.join('/'), hash].join('\n');
    return hmac(key, text).toString('hex') === signature.value;
  });
}

function canonicalQuery(search: string): string {
  return search
    .split('&')
    .filter((pair) => pair && !pair.startsWith('X-Amz-Signature='))
    .map((pair) => pair.split(/=(.*)/s, 2).map((text) => encode(decodeURIComponent(text))))
    .sort(([a = '', b = ''], [c = '', d = '']) => (a === c ? (b < d ? -1 : 1) : a < c ? -1 : 1))
    .map(([name, value = '']) => `${name}=${value}`)
    .join('&');
}

function encode(text: string): string {
  return encodeURIComponent(text).replace(
    /[!'()*]/g,
    (c) => `%${c.charCodeAt(0).toString(16).toUpperCase()}`,
  );
}

/** Reads the form 20260131T120000Z. */
export function readTime(time: string): number {
  return Date.parse(time.replace(/(....)(..)(..)T(..)(..)(..)Z/, '$1-$2-$3T$4:$5:$6Z'));
}

const sha256 = (text: string | Buffer) => createHash('sha256').update(text).digest('hex');
const hmac = (key: string | Buffer, text: string) => createHmac('sha256', key).update(text).digest();
