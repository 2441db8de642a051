/*
 * Keeps distributions, policies, invalidations and the like in memory, and answers the calls that
 * create, read, change, list and delete them. The address tells the place under which things are
 * kept and their kind, which picks the element names from a table, so that one path through the
 * code serves them all. What the client sent is kept as text and put between generated elements
 * when shown. An ETag made of id and version guards changes and deletions. Requests for other
 * things get undefined.
 */
import { errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';
import { textOf } from '../xml.ts';

interface Kept {
  id: string;
  /** What the client has sent, without the element around it. */
  config: string;
  /**
   * Counts from 1 and grows with each update, which is what changes the ETag.
   */
  version: number;
  createdAt: string;
}

interface Kind {
  /** What the names of its elements begin with. */
  name: string;
  /** The element that creates one. */
  config: string;
  /** Lists show it whole, in an element of its own. */
  isWhole?: boolean;
}

/**
 * For policies the list wraps the configuration in its own element; the other kinds have its
 * content directly in the summary.
 */
const policy = (name: string): Kind => ({ name, config: `${name}Config`, isWhole: true });

/** By their place in the address. */
const kinds: Record<string, Kind> = {
  distribution: { name: 'Distribution', config: 'DistributionConfig' },
  'origin-access-control': { name: 'OriginAccessControl', config: 'OriginAccessControlConfig' },
  invalidation: { name: 'Invalidation', config: 'InvalidationBatch' },
  'cache-policy': policy('CachePolicy'),
  'origin-request-policy': policy('OriginRequestPolicy'),
  'response-headers-policy': policy('ResponseHeadersPolicy'),
  'continuous-deployment-policy': policy('ContinuousDeploymentPolicy'),
  'field-level-encryption': { name: 'FieldLevelEncryption', config: 'FieldLevelEncryptionConfig' },
};

const pageSize = 100;

/** AWS's own policy that most distributions use. */
const cachingOptimized: Kept = {
  id: '658327ea-f89d-4fab-a63d-7e88639e58f6',
  version: 1,
  createdAt: '2020-01-01T00:00:00Z',
  config: `<Name>Managed-CachingOptimized</Name><DefaultTTL>86400</DefaultTTL><MaxTTL>31536000</MaxTTL><MinTTL>1</MinTTL>`,
};

/** CloudFront's distributions: moto takes changes of what has changed since, and forgets who may read an origin. */
export class CloudFront {
  /** By their place in the address, in the order in which they were made. */
  #kept = new Map([['cache-policy', [cachingOptimized]]]);

  forget(): void {
    this.#kept = new Map([['cache-policy', [cachingOptimized]]]);
  }

  answer(request: AwsRequest, body: string): Response | undefined {
    const { service, path, method } = request;
    // An invalidation's place includes its distribution: distribution/E1/invalidation/I2 gives
    // that path without I2 as place, invalidation as kind and I2 as id. The lookahead lets
    // distribution/E1/config keep distribution as place and kind, with E1 as id.
    const [, place, kind = '', id] =
      /^\/2020-05-31\/((?:distribution\/\w+\/(?=invalidation))?([a-z-]+))(?:\/([\w-]+))?(?:\/(?:promote-staging-)?config)?$/.exec(
        path,
      ) ?? [];
    // The kind comes from the address, so names that every object inherits, such as constructor,
    // must not count as kinds.
    if (service !== 'cloudfront' || !place || !Object.hasOwn(kinds, kind)) return undefined;
    const { name, config } = kinds[kind]!;
    const refuse = (status: number, code: string) => errorReply(request, { status, code });
    const all = this.#kept.get(place) ?? [];
    // Takes what is inside the element and drops its attributes. The s flag lets the dot cross
    // line breaks. A body without the element gives an empty text.
    const sent = new RegExp(`<${config}[^>]*>(.*)</${config}>`, 's').exec(body)?.[1] ?? '';

    if (method === 'POST') {
      const nameIn = (text: string) => textOf(text, 'CallerReference') ?? textOf(text, 'Name');
      // Without a reference or a name there is nothing to compare, and the thing is made.
      const isTaken = nameIn(sent) && all.some((each) => nameIn(each.config) === nameIn(sent));
      if (isTaken) return refuse(409, `${name}AlreadyExists`);
      const newId = `E${Math.random().toString(36).slice(2, 14).toUpperCase().padEnd(12, '0')}`;
      const made = { id: newId, config: sent, version: 1, createdAt: new Date().toISOString() };
      this.#kept.set(place, [...all, made]);
      return show(kind, made, 201);
    }
    // New ones are added at the end, so invalidations are turned round to show the latest first.
    if (!id) return list(kind, kind === 'invalidation' ? all.toReversed() : all, request.query.Marker);

    const found = all.find((each) => each.id === id);
    if (!found) return refuse(404, `NoSuch${name}`);
    if (method === 'GET') return show(kind, found, 200, path.endsWith('/config'));
    const staging = all.find((each) => each.id === request.query.StagingDistributionId);
    // Promoting a staging distribution needs the ETags of both, the target's first: E1V2,E2V1.
    const eTags = [found, ...(staging ? [staging] : [])].map(eTagOf).join(',');
    if (request.headers['if-match'] !== eTags) return refuse(412, 'PreconditionFailed');
    if (method === 'PUT') {
      // A promotion takes the staging configuration and clears its mark; a plain update replaces
      // the whole configuration with what was sent.
      const config = staging ? staging.config.replace('<Staging>true', '<Staging>false') : sent;
      Object.assign(found, { config, version: found.version + 1 });
      return show(kind, found, 200);
    }
    // What is left here is a deletion. It comes after the ETag check, so an outdated ETag answers
    // 412 even when the distribution is still enabled.
    if (kind === 'distribution' && isEnabled(found)) return refuse(409, 'DistributionNotDisabled');
    // The id must fill an element of its own, so one that is merely part of a longer text does not
    // count as used.
    const isUsed = this.#kept.get('distribution')?.some((each) => each.config.includes(`>${id}<`));
    if (isUsed) return refuse(409, `${name}InUse`);
    this.#kept.set(
      place,
      all.filter((each) => each !== found),
    );
    return new Response(null, { status: 204 });
  }
}

/**
 * Id E1 in version 3 gives E1V3. Requests must send exactly this, as it stands without quotes.
 */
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
  const { config } = kinds[kind]!;
  // The bare form is for addresses that end in /config, where a client fetches what it will change
  // and send back.
  const xml = isBare ? `<${config}>${kept.config}</${config}>` : whole(kind, kept);
  return new Response(xml, { status, headers: { etag: eTagOf(kept) } });
}

function whole(kind: string, kept: Kept): string {
  const { name, config } = kinds[kind]!;
  return `<${name}>${factsOf(kind, kept)}<${config}>${kept.config}</${config}></${name}>`;
}

function list(kind: string, all: Kept[], marker = ''): Response {
  const { name, isWhole } = kinds[kind]!;
  // No marker, or an unknown one, gives -1 + 1 = 0 and so the first page; otherwise the page
  // starts after the marked item.
  const start = all.findIndex(({ id }) => id === marker) + 1;
  const page = all.slice(start, start + pageSize);
  const shown = (each: Kept) => (isWhole ? whole(kind, each) : `${factsOf(kind, each)}${each.config}`);
  const items = page.map((each) => `<${name}Summary>${shown(each)}</${name}Summary>`);
  // With 150 items the first page ends at 100, which is less than 150, so its last id becomes the
  // next marker. Exactly 100 items are not truncated.
  const isTruncated = start + pageSize < all.length;
  const next = isTruncated ? `<NextMarker>${page.at(-1)?.id}</NextMarker>` : '';
  return new Response(
    `<${name}List><Marker>${marker}</Marker>${next}<MaxItems>${pageSize}</MaxItems><IsTruncated>${isTruncated}</IsTruncated><Quantity>${page.length}</Quantity><Items>${items.join('')}</Items></${name}List>`,
  );
}
