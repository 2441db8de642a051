/** The schemes of links into the program. New links have the last one. */
export const CORVANE_PROTOCOL_SCHEMES = ['mirelo', 'ondrith-corvane'] as const;

const longest = 4096;

/** Whether a scheme is one of the program's, with or without its colon. */
export function isCorvaneProtocol(scheme: string): boolean {
  const name = scheme.trim().toLowerCase().replace(/:$/, '');
  return (CORVANE_PROTOCOL_SCHEMES as readonly string[]).includes(name);
}

/** The address of a link to a bucket, or to a profile. Nothing for other texts, and for one with more in it. */
export function readLinkAddress(text: string): URL | undefined {
  const url = URL.parse(text);
  if (!url || !isCorvaneProtocol(url.protocol) || !['bucket', 'open'].includes(url.host)) return undefined;
  return url.username || url.password || url.hash ? undefined : url;
}

/** A link that the program would follow, as far as its form tells; nothing for all else. */
export function parseCorvaneDeepLink(value: unknown): URL | undefined {
  if (typeof value !== 'string' || value.length > longest) return undefined;
  const url = readLinkAddress(value);
  return url?.host === 'open' && !url.searchParams.get('profile') ? undefined : url;
}

/** The first link among the arguments of a launch, in its normal form. */
export function findCorvaneDeepLink(args: readonly string[]): string | undefined {
  return args.map(parseCorvaneDeepLink).find(Boolean)?.href;
}
