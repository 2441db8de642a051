import { errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';
import { textOf } from '../xml.ts';

interface Kept {
  id: string;
  /** What the client has sent, without the element around it. */
  config: string;
  version: number;
  createdAt: string;
}

/** By their place in the address: the name that their elements begin with, and the element that creates one. */
const kinds: Record<string, { name: string; config: string }> = {
  distribution: { name: 'Distribution', config: 'DistributionConfig' },
  'origin-access-control': { name: 'OriginAccessControl', config: 'OriginAccessControlConfig' },
  invalidation: { name: 'Invalidation', config: 'InvalidationBatch' },
};

const pageSize = 100;

/** CloudFront's distributions: moto takes changes of what has changed since, and forgets who may read an origin. */
export class CloudFront {
  /** By their place in the address, in the order in which they were made. */
  #kept = new Map<string, Kept[]>();

  forget(): void {
    this.#kept.clear();
  }

  answer(request: AwsRequest, body: string): Response | undefined {
    const { service, path, method } = request;
    const [, place, kind = '', id] =
      /^\/2020-05-31\/((?:distribution\/\w+\/(?=invalidation))?([a-z-]+))(?:\/(\w+))?(?:\/config)?$/.exec(
        path,
      ) ?? [];
    if (service !== 'cloudfront' || !place || !Object.hasOwn(kinds, kind)) return undefined;
    const { name, config } = kinds[kind]!;
    const refuse = (status: number, code: string) => errorReply(request, { status, code });
    const all = this.#kept.get(place) ?? [];
    const sent = new RegExp(`<${config}[^>]*>(.*)</${config}>`, 's').exec(body)?.[1] ?? '';

    if (method === 'POST') {
      const key = kind === 'origin-access-control' ? 'Name' : 'CallerReference';
      const isTaken = all.some((each) => textOf(each.config, key) === textOf(sent, key));
      if (isTaken) return refuse(409, `${name}AlreadyExists`);
      const newId = `E${Math.random().toString(36).slice(2, 14).toUpperCase().padEnd(12, '0')}`;
      const made = { id: newId, config: sent, version: 1, createdAt: new Date().toISOString() };
      this.#kept.set(place, [...all, made]);
      return show(kind, made, 201);
    }
    if (!id) return list(kind, kind === 'invalidation' ? all.toReversed() : all, request.query.Marker);

    const found = all.find((each) => each.id === id);
    if (!found) return refuse(404, `NoSuch${name}`);
    if (method === 'GET') return show(kind, found, 200, path.endsWith('/config'));
    if (request.headers['if-match'] !== eTagOf(found)) return refuse(412, 'PreconditionFailed');
    if (method === 'PUT') {
      Object.assign(found, { config: sent, version: found.version + 1 });
      return show(kind, found, 200);
    }
    if (kind === 'distribution' && isEnabled(found)) return refuse(409, 'DistributionNotDisabled');
    const isUsed = this.#kept.get('distribution')?.some((each) => each.config.includes(`>${id}<`));
    if (isUsed) return refuse(409, `${name}InUse`);
    this.#kept.set(
      place,
      all.filter((each) => each !== found),
    );
    return new Response(null, { status: 204 });
  }
}

const eTagOf = ({ id, version }: Kept) => `${id}V${version}`;

/** Other parts of a distribution can be enabled, too. */
const isEnabled = ({ config }: Kept) => /Comment\/?><Enabled>true/.test(config);

/** What CloudFront says of each beside its configuration. */
function factsOf(kind: string, { id, createdAt }: Kept): string {
  const facts = `<Id>${id}</Id>`;
  if (kind === 'invalidation')
    return `${facts}<Status>Completed</Status><CreateTime>${createdAt}</CreateTime>`;
  if (kind !== 'distribution') return facts;
  const domain = `<DomainName>${id.toLowerCase()}.cloudfront.net</DomainName>`;
  const arn = `<ARN>arn:aws:cloudfront::123456789012:distribution/${id}</ARN>`;
  return `${facts}${arn}<Status>Deployed</Status><LastModifiedTime>${createdAt}</LastModifiedTime>${domain}`;
}

function show(kind: string, kept: Kept, status: number, isBare = false): Response {
  const { name, config } = kinds[kind]!;
  const whole = `<${config}>${kept.config}</${config}>`;
  const xml = isBare ? whole : `<${name}>${factsOf(kind, kept)}${whole}</${name}>`;
  return new Response(xml, { status, headers: { etag: eTagOf(kept) } });
}

function list(kind: string, all: Kept[], marker = ''): Response {
  const { name } = kinds[kind]!;
  const start = all.findIndex(({ id }) => id === marker) + 1;
  const page = all.slice(start, start + pageSize);
  const items = page.map((each) => `<${name}Summary>${factsOf(kind, each)}${each.config}</${name}Summary>`);
  const isTruncated = start + pageSize < all.length;
  const next = isTruncated ? `<NextMarker>${page.at(-1)?.id}</NextMarker>` : '';
  return new Response(
    `<${name}List><Marker>${marker}</Marker>${next}<MaxItems>${pageSize}</MaxItems><IsTruncated>${isTruncated}</IsTruncated><Quantity>${page.length}</Quantity><Items>${items.join('')}</Items></${name}List>`,
  );
}
