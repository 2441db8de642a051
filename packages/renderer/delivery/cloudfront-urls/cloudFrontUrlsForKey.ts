import type { BucketRoute } from '@corvane/bridge/delivery/bucketRoutes.ts';
import { wildcardPattern } from '../../text/wildcardPattern.ts';

/** An address at which CloudFront serves an object. */
export interface CloudFrontUrl extends Pick<BucketRoute, 'distributionId' | 'enabled'> {
  url: string;
  /** Under one of the distribution's other domain names. */
  isAlias: boolean;
}

/** The addresses of an object, those of enabled distributions first. */
export function cloudFrontUrlsForKey(routes: readonly BucketRoute[], key: string): CloudFrontUrl[] {
  // Browsers resolve such parts of a path before they ask for it.
  if (!key || key.endsWith('/') || key.split('/').some((part) => part === '.' || part === '..')) return [];
  const urls = new Map<string, CloudFrontUrl>();
  for (const route of routes) {
    const path = pathBehindOrigin(route, key);
    if (path === undefined || !servesPath(route, path)) continue;
    const { distributionId, domainName, enabled } = route;
    for (const host of [...route.aliases, domainName]) {
      const url = `https://${host}${path.split('/').map(encodeURIComponent).join('/')}`;
      if (!urls.has(url)) urls.set(url, { url, distributionId, enabled, isAlias: host !== domainName });
    }
  }
  return [...urls.values()].sort((one, other) => Number(other.enabled) - Number(one.enabled));
}

/** What a request asks the distribution for to get the object; nothing when the origin's folder does not have it. */
function pathBehindOrigin({ originPath }: BucketRoute, key: string): string | undefined {
  const folder = originPath.replace(/^\/+|\/+$/g, '');
  if (!folder) return `/${key}`;
  return key.startsWith(`${folder}/`) ? key.slice(folder.length) : undefined;
}

/** Whether the distribution sends requests for the path to this origin. */
function servesPath({ behaviors, defaultTargetsOrigin }: BucketRoute, path: string): boolean {
  const deciding = behaviors.find(
    ({ pathPattern }) =>
      pathPattern && wildcardPattern(pathPattern.replace(/^\/?/, '/'), true, 's').test(path),
  );
  return deciding ? deciding.targetsOrigin : defaultTargetsOrigin;
}
