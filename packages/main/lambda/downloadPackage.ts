import type { Readable } from 'node:stream';
import type { Lambda } from '@aws-sdk/client-lambda';
import { HttpRequest, parseUrl } from '@smithy/core/transport';

interface DownloadOptions {
  signal?: AbortSignal | undefined;
  /** What the user is told when the answer has another status than success. */
  refusal?: (status: number) => string;
  /** How many bytes there may be, and what the user is told when there are more. */
  limit?: { bytes: number; otherwise: string };
}

const notDownloaded = (status: number) => `The function's package could not be downloaded (${status}).`;
const mostRequests = 5;

/** Fetches a function's package from where AWS says that it is, through the proxy and with the certificates of the client. */
export async function downloadPackage(
  { config }: Pick<Lambda, 'config'>,
  location: string,
  { signal, refusal = notDownloaded, limit }: DownloadOptions = {},
): Promise<Buffer> {
  let address = location;
  for (let count = 0; count < mostRequests; count++) {
    const { statusCode, headers, body } = await get(config, address, signal);
    if (statusCode >= 200 && statusCode < 300) return await collect(body, headers['content-length'], limit);
    body.destroy();
    if (statusCode < 300 || statusCode >= 400 || !headers.location) throw new Error(refusal(statusCode));
    address = new URL(headers.location, address).href;
  }
  throw new Error('Too many redirects');
}

async function get({ requestHandler }: Lambda['config'], address: string, abortSignal?: AbortSignal) {
  // Behind the host's name alone, the signature in the address does not fit.
  const headers = { host: new URL(address).host };
  const request = new HttpRequest({ ...parseUrl(address), method: 'GET', headers });
  const { response } = await requestHandler.handle(request, { ...(abortSignal && { abortSignal }) });
  return { ...response, body: response.body as Readable };
}

async function collect(
  body: Readable,
  announced = '0',
  { bytes, otherwise }: NonNullable<DownloadOptions['limit']> = {
    bytes: Number.POSITIVE_INFINITY,
    otherwise: '',
  },
): Promise<Buffer> {
  const pieces: Buffer[] = [];
  let length = 0;
  try {
    if (Number(announced) > bytes) throw new Error(otherwise);
    for await (const piece of body) {
      pieces.push(piece);
      length += piece.length;
      if (length > bytes) throw new Error(otherwise);
    }
  } finally {
    body.destroy();
  }
  return Buffer.concat(pieces);
}
