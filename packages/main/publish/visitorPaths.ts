import type { PublishEnvironment } from '@corvane/bridge/publish/sites.ts';

/** In each folder, visitors also get it without its name. */
const indexPage = /(^|\/)index\.html$/;

/** More than these are told to CloudFront as one: beyond 1,000 a month, each path costs. */
const mostPaths = 30;
const everything = '/*';

/** The paths by which visitors ask for a file of a site, as browsers write them. */
export function visitorPaths(path: string, startPage: string): string[] {
  // Browsers leave these as they are in a path, and CloudFront takes them for the end of it.
  const encoded = `/${encodeURI(path).replace(/[?#]/g, encodeURIComponent)}`;
  const folder = indexPage.test(path) ? encoded.replace(/index\.html$/, '') : undefined;
  return [...new Set([encoded, ...(folder ? [folder] : []), ...(path === startPage ? ['/'] : [])])];
}

/** As few paths as CloudFront need be told of a site. */
export function gatherPaths(
  { countsQueries }: Pick<PublishEnvironment, 'countsQueries'>,
  paths: Iterable<string>,
): string[] {
  const each = [...new Set(paths)].sort();
  const isMuch = each.length > mostPaths || each.includes(everything);
  return each.length && (isMuch || countsQueries) ? [everything] : each;
}
