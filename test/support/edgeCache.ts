import type { CloudFront } from '@aws-sdk/client-cloudfront';
import { GetObjectCommand, type S3Client } from '@aws-sdk/client-s3';

interface Site {
  cloudFront: CloudFront;
  s3: S3Client;
  bucket: string;
  /** The folder of the bucket that is the site's root, without "/" at its ends. */
  folder?: string;
  distributionId: string;
}

/** CloudFront as a visitor meets it: it keeps what it has once fetched, until it is told to drop that. */
export class EdgeCache {
  readonly #site: Site;
  readonly #kept = new Map<string, string>();
  readonly #dropped = new Set<string>();

  constructor(site: Site) {
    this.#site = site;
  }

  async get(path: string): Promise<string | undefined> {
    await this.#drop();
    const known = this.#kept.get(path);
    if (known !== undefined) return known;
    const { s3, bucket, folder = '' } = this.#site;
    const Key = [folder, path === '/' ? 'index.html' : decodeURI(path.slice(1))].filter(Boolean).join('/');
    const found = await s3.send(new GetObjectCommand({ Bucket: bucket, Key })).catch(() => undefined);
    const body = await found?.Body?.transformToString();
    // That there is none, it only remembers for seconds.
    if (body !== undefined) this.#kept.set(path, body);
    return body;
  }

  async #drop(): Promise<void> {
    const { cloudFront, distributionId: DistributionId } = this.#site;
    const { InvalidationList } = await cloudFront.listInvalidations({ DistributionId });
    for (const { Id } of InvalidationList?.Items ?? []) {
      if (this.#dropped.has(Id!)) continue;
      this.#dropped.add(Id!);
      const { Invalidation } = await cloudFront.getInvalidation({ DistributionId, Id });
      for (const path of Invalidation?.InvalidationBatch?.Paths?.Items ?? [])
        if (path === '/*') this.#kept.clear();
        else this.#kept.delete(path);
    }
  }
}

/** Looks at the start page again and again, and at the style that it names. The returned function ends that. */
export function visitAgainAndAgain(edge: EdgeCache): () => Promise<void> {
  let isOver = false;
  const visits = (async () => {
    while (!isOver) {
      const page = await edge.get('/');
      const [, style = ''] = /href="(.*?)"/.exec(page ?? '') ?? [];
      const isStyled = (await edge.get(style)) !== undefined;
      // The next version may have come right between the two.
      if (!isStyled && (await edge.get('/')) === page) throw new Error(`The page lacks its style ${style}.`);
    }
  })();
  // It is told when the visits are over.
  visits.catch(() => {});
  return () => {
    isOver = true;
    return visits;
  };
}
