import type { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import type { Lambda } from '@aws-sdk/client-lambda';
import { HttpRequest, parseUrl } from '@smithy/core/transport';

interface DownloadOptions {
  signal?: AbortSignal | undefined;
  /** What the user is told when the answer has another status than success. */
  refusal?: (status: number) => string;
}

const notDownloaded = (status: number) => `The function's package could not be downloaded (${status}).`;

/** Fetches a function's package from where AWS says that it is, through the proxy and with the certificates of the client. */
export async function downloadPackage(
  { config: { requestHandler } }: Pick<Lambda, 'config'>,
  location: string,
  { signal, refusal = notDownloaded }: DownloadOptions = {},
): Promise<Buffer> {
  const address = parseUrl(location);
  // Behind the host's name alone, the signature in the address does not fit.
  const host = new URL(location).host;
  const request = new HttpRequest({ ...address, method: 'GET', headers: { host } });
  const { response } = await requestHandler.handle(request, { ...(signal && { abortSignal: signal }) });
  const body = response.body as Readable;
  if (response.statusCode < 200 || response.statusCode > 299) {
    body.resume();
    throw new Error(refusal(response.statusCode));
  }
  return await buffer(body);
}
