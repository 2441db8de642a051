/*
 * Checks what visitors get for the start page, for addresses without a file, and for folders. It
 * only does so if the first bucket of the default behavior is read at its own address. The checks
 * influence each other: a function that rewrites addresses silences the advice for single-page
 * apps, and an error page that turns 403 into 200 silences the advice for folders. Each fix holds
 * a complete configuration made from the current one.
 */
import type { CustomErrorResponse } from '@aws-sdk/client-cloudfront';
import { folderPages } from './folderPages.ts';
import { type Look, originsOf, type PlannedFix, type Site } from './site.ts';
import { type NamedFix, updateOf } from './updateOf.ts';

/**
 * Whether each address shows the page that visitors expect. A bucket's website sees to that by itself, and so do other
 * servers.
 */
export function lookAtPages(site: Site): Look[] {
  // With an origin group, the first of its members that is a bucket decides. Behaviors for other
  // paths are not looked at.
  const [first] = originsOf(site, site.config.DefaultCacheBehavior!);
  if (first?.kind !== 'rest') return [];
  return [lookAtRoot(site), ...lookAtMissing(site), ...lookAtFolders(site)];
}

function lookAtRoot({ id, config }: Site): Look {
  const before = config.DefaultRootObject ?? '';
  const look = { category: 'default-root-object' };
  if (before && !before.startsWith('/'))
    return {
      ...look,
      severity: 'ok',
      title: `“/” shows ${before}`,
      detail: 'The distribution has a default root object.',
    };
  // Leading slashes are dropped: “/home.html” becomes “home.html”. If nothing is left, as with “/”
  // alone, index.html is taken.
  const after = before.replace(/^\/+/, '') || 'index.html';
  return {
    ...look,
    severity: 'error',
    title: 'The start page answers 403',
    detail: before
      ? 'The default root object begins with a slash, and no file of the bucket does.'
      : 'Visitors ask for “/”, and no default root object says which file that is.',
    fix: updateOf(
      { id: 'set-root-object', title: 'Set the default root object', summary: `“/” shows ${after}.` },
      [{ resource: id, path: 'DefaultRootObject', before: before || undefined, after }],
      { ...config, DefaultRootObject: after },
    ),
  };
}

/** For an object that is not there, S3 says 403 to those who may not list the bucket, and 404 to others. */
function lookAtMissing({ id, config, rewriter }: Site): Look[] {
  const { Items: responses = [] } = config.CustomErrorResponses ?? {};
  const responseTo = (code: number) => responses.find(({ ErrorCode }) => ErrorCode === code);
  // 403 is tested first, since it is what a missing file answers while CloudFront may not list the
  // bucket. A page for 404 alone is then not shown.
  const [forbidden, missing] = [responseTo(403), responseTo(404)];
  const look = { category: 'error-pages' };
  if (forbidden?.ResponsePagePath)
    return [
      {
        ...look,
        severity: 'ok',
        title: `Addresses without a file show ${forbidden.ResponsePagePath}`,
        detail: 'The distribution has a page for them.',
      },
    ];
  if (missing?.ResponsePagePath) {
    const { ResponsePagePath, ResponseCode } = missing;
    // The page and the status code come from the entry for 404. An entry for 403 that has no page
    // yet is spread in first, so its caching time stays.
    const fix = answerErrors(
      { id, config },
      {
        id: 'use-error-page',
        title: 'Show the error page for 403, too',
        summary: `It is ${ResponsePagePath}.`,
      },
      [{ ...forbidden, ErrorCode: 403, ResponsePagePath, ResponseCode }],
    );
    return [
      {
        ...look,
        severity: 'warning',
        title: 'Nobody sees your error page',
        detail:
          'It is for 404, but S3 answers 403 for a file that is missing, as CloudFront may not list the bucket.',
        fix,
      },
    ];
  }
  // The function may already lead such addresses to a page, so no advice is given.
  if (rewriter) return [];
  // Error pages need a leading slash and the root object must not have one: “index.html” becomes
  // “/index.html”.
  const ResponsePagePath = `/${config.DefaultRootObject?.replace(/^\/+/, '') || 'index.html'}`;
  // Both codes are covered, as a bucket that may be listed answers 404 instead of 403.
  const fix = answerErrors(
    { id, config },
    {
      id: 'route-single-page-app',
      title: 'Send all other addresses to the start page',
      summary: `An address without a file shows ${ResponsePagePath}, and the app finds out what to show.`,
      warnings: [
        'Only for single-page apps: elsewhere a mistyped address, or a missing picture, would answer with the start page and 200.',
      ],
    },
    [
      { ...forbidden, ErrorCode: 403, ResponsePagePath, ResponseCode: '200' },
      { ...missing, ErrorCode: 404, ResponsePagePath, ResponseCode: '200' },
    ],
  );
  return [
    {
      ...look,
      severity: 'info',
      title: 'Addresses inside a single-page app answer 403',
      detail:
        'If this site is one, reloading any of its pages fails, as the bucket has no file for them. All other sites can leave this as it is.',
      fix,
    },
  ];
}

function answerErrors(
  { id, config }: Pick<Site, 'id' | 'config'>,
  fix: NamedFix,
  added: CustomErrorResponse[],
): PlannedFix {
  const before = config.CustomErrorResponses?.Items ?? [];
  // There can be only one entry for each code, so those about to be added are taken out first.
  // With 404 and 500 present and 403 and 404 added, the result is 500, 403, 404, and the quantity
  // 3.
  const kept = before.filter((each) => !added.some(({ ErrorCode }) => ErrorCode === each.ErrorCode));
  // The 10 seconds stand before the spread, so a caching time that the entry brings along wins.
  const Items = [...kept, ...added.map((each) => ({ ErrorCachingMinTTL: 10, ...each }))];
  return updateOf(
    fix,
    added.map((each) => ({
      resource: id,
      path: `CustomErrorResponses[${each.ErrorCode}]`,
      before: before.find(({ ErrorCode }) => ErrorCode === each.ErrorCode),
      after: each,
    })),
    { ...config, CustomErrorResponses: { Quantity: Items.length, Items } },
  );
}

function lookAtFolders({ id, arn, config, rewriter }: Site): Look[] {
  const look = { category: 'folder-pages' };
  // This is a search in the text of the code. A Lambda function comes without its code, so it ends
  // in the more cautious case below.
  if (rewriter?.code?.includes('index.html'))
    return [
      {
        ...look,
        severity: 'ok',
        title: 'Folders show their page',
        detail: `The function ${rewriter.name} leads to it.`,
      },
    ];
  const title = 'Folders such as /docs/ answer 403';
  if (rewriter)
    return [
      {
        ...look,
        severity: 'info',
        title,
        detail: `Unless ${rewriter.name} leads them to their index.html. Corvane does not replace what the site already has in this place: add it there if visitors need it.`,
      },
    ];
  // Such a site answers every missing file with its app, folders included, so there is no 403 left
  // to mend.
  const isApp = config.CustomErrorResponses?.Items?.some(
    ({ ErrorCode, ResponseCode }) => ErrorCode === 403 && ResponseCode === '200',
  );
  if (isApp) return [];

  const name = `corvane-folder-pages-${id}`;
  // The function does not exist yet, so its ARN is put together from that of the distribution:
  // “arn:aws:cloudfront::111122223333:distribution/E1” gives
  // “arn:aws:cloudfront::111122223333:function/corvane-folder-pages-E1”.
  const FunctionARN = `${arn.replace(/:distribution\/.*/, '')}:function/${name}`;
  const behavior = config.DefaultCacheBehavior!;
  const others = behavior.FunctionAssociations?.Items ?? [];
  // Associations for other events are kept. None for viewer-request can be among them, as readSite
  // would have reported it as the rewriter, and CloudFront takes only one for each event.
  const Items = [...others, { EventType: 'viewer-request' as const, FunctionARN }];
  const FunctionAssociations = { Quantity: Items.length, Items };
  const changed = { ...config, DefaultCacheBehavior: { ...behavior, FunctionAssociations } };
  // The function is published before the distribution is updated, because an association needs a
  // function that is already live.
  return [
    {
      ...look,
      severity: 'info',
      title,
      detail: 'The bucket has no file of that name, only /docs/index.html. A small function leads there.',
      fix: {
        id: 'show-folder-pages',
        title: 'Show the pages of folders',
        summary: 'A CloudFront Function shows /docs/index.html to visitors of /docs/ and /docs.',
        changes: [
          { resource: name, path: 'FunctionCode', after: folderPages },
          {
            resource: id,
            path: 'DefaultCacheBehavior.FunctionAssociations[viewer-request]',
            after: FunctionARN,
          },
        ],
        permissions: [
          'cloudfront:CreateFunction',
          'cloudfront:PublishFunction',
          'cloudfront:UpdateDistribution',
        ],
        warnings: ['Files whose name has no dot are taken for folders, except those below /.well-known/.'],
        billable: 'cloudfront-function-change',
        steps: [
          { kind: 'publish-function', name, code: folderPages },
          { kind: 'update-distribution', config: changed },
        ],
      },
    },
  ];
}
