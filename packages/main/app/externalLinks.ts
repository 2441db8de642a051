import type { Done } from '@corvane/bridge/failure.ts';
import type { Shell } from '@corvane/shell';
import { answer } from '../requests/answer.ts';
import { isWebsiteUrl } from '../s3/websiteUrl.ts';

/**
 * The address in its normal form when it may be opened outside the program: web pages over https, mail, servers on this
 * computer, websites in buckets, which AWS shows over http only, and what the user's own server has. Fails when it is no
 * address at all.
 */
function allowedExternalUrl(address: string, ownServer?: string): string | null {
  const url = new URL(address);
  const { protocol, hostname, href } = url;
  const allowed =
    protocol === 'https:' ||
    protocol === 'mailto:' ||
    (protocol === 'http:' && (hostname === 'localhost' || hostname === '127.0.0.1')) ||
    isWebsiteUrl(url) ||
    (ownServer !== undefined && isAt(url, new URL(ownServer)));
  return allowed ? href : null;
}

/** Whether an address is a server's, also with a bucket before its name. */
function isAt({ protocol, host, username }: URL, server: URL): boolean {
  return (
    protocol === server.protocol && !username && (host === server.host || host.endsWith(`.${server.host}`))
  );
}

/** Opens an address with the system's default program if that is allowed; all else is dropped. */
export async function openExternalSafely(system: Shell['system'], address: string): Promise<void> {
  try {
    const url = allowedExternalUrl(address);
    if (url) await system.openExternal(url);
  } catch {
    // Whatever the page asked for, there is nobody to tell.
  }
}

/**
 * Opens an address that the interface was asked for, and tells whether the system took it. `ownServer` is the endpoint that
 * the user has signed in to, if it is not AWS.
 */
export async function openExternalLink(
  system: Shell['system'],
  address: string,
  ownServer?: string,
): Promise<Done> {
  return await answer('Invalid external link', async () => {
    const url = allowedExternalUrl(address, ownServer);
    if (!url) throw new Error('Unsupported external-link protocol');
    await system.openExternal(url);
    return {};
  });
}
