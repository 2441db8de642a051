import { randomUUID } from 'node:crypto';
import { GetBucketPolicyCommand, type S3Client } from '@aws-sdk/client-s3';
import { errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';
import { isPublicPolicy } from './policies.ts';

/** Settings of buckets that moto lacks, by their word in the query. */
const words = ['analytics', 'intelligent-tiering', 'inventory', 'metrics', 'requestPayment'];

/** Settings that moto takes, but of which it forgets parts. */
const halfKept = ['encryption', 'lifecycle', 'logging', 'notification', 'object-lock', 'replication'];

/** From which size on objects are moved to other storage classes. It comes and goes as a header. */
const smallestObjects = 'x-amz-transition-default-minimum-object-size';

/** Operations that moto would take for others, such as listing or deleting the bucket. */
const unknown = /Abac|CreateSession|DefaultStorageClass|GetPart|Metadata|RenameObject|Torrent|UpdateObject/;

/** Answers for the settings that moto lacks. Those of buckets are kept in the XML that they came in. */
export class Settings {
  #moto: S3Client;
  #kept = new Map<string, string>();
  /** What has come in, until moto has taken it. */
  #offered = new WeakMap<AwsRequest, string>();

  constructor(moto: S3Client) {
    this.#moto = moto;
  }

  /** Forgets the settings of a deleted bucket, or all. */
  forget(bucket?: string): void {
    for (const name of this.#kept.keys())
      if (!bucket || name.startsWith(`${bucket}?`)) this.#kept.delete(name);
  }

  async answer(request: AwsRequest, body?: Buffer): Promise<Response | undefined> {
    const { bucket, key, operation = '' } = request;
    if (!bucket) return undefined;
    if (operation === 'GetBucketPolicyStatus') return await this.#policyStatus(request);
    if (unknown.test(operation))
      return errorReply(request, {
        status: 501,
        code: 'NotImplemented',
        message: `The local AWS has no ${operation}. A test can bring its answer: startLocalAws({ answers })`,
      });
    if (key) return undefined;
    const half = halfKept.find((known) => known in request.query);
    if (half) return this.#answerHalfKept(request, `${bucket}?${half}`, body);
    const word = words.find((known) => known in request.query);
    return word ? this.#setting(request, `${bucket}?${word}=`, body) : undefined;
  }

  /** Moto gets the setting too: it looks whether it is right, and does what follows from it. */
  #answerHalfKept(request: AwsRequest, name: string, body?: Buffer): Response | undefined {
    if (request.method === 'PUT') this.#offered.set(request, asKept(String(body)));
    const found = request.method === 'GET' && this.#kept.get(name);
    if (!found) return undefined;
    const smallest = this.#kept.get(`${name} ${smallestObjects}`);
    return new Response(found, {
      headers: { 'content-type': 'application/xml', ...(smallest && { [smallestObjects]: smallest }) },
    });
  }

  /** Keeps a setting as it came, once moto has taken it. */
  keep(request: AwsRequest): void {
    const half = halfKept.find((known) => known in request.query);
    if (!request.bucket || request.key || !half) return;
    const name = `${request.bucket}?${half}`;
    if (request.method === 'DELETE') this.#kept.delete(name);
    const offered = this.#offered.get(request);
    if (!offered) return;
    this.#kept.set(name, offered);
    if (half !== 'lifecycle') return;
    const smallest = request.headers[smallestObjects] ?? 'all_storage_classes_128K';
    this.#kept.set(`${name} ${smallestObjects}`, String(smallest));
  }

  #setting(request: AwsRequest, kind: string, body?: Buffer): Response {
    const { method, query } = request;
    const name = kind + (query.id ?? '');
    const found = this.#kept.get(name);
    if (method === 'PUT') {
      this.#kept.set(name, String(body).replace(/^<\?.*?\?>/, ''));
      return new Response();
    }
    if (method === 'DELETE' && this.#kept.delete(name)) return new Response(null, { status: 204 });
    if (found) return xml(found);
    if (kind.endsWith('requestPayment='))
      return xml('<RequestPaymentConfiguration><Payer>BucketOwner</Payer></RequestPaymentConfiguration>');
    if (query.id)
      return errorReply(request, {
        status: 404,
        code: 'NoSuchConfiguration',
        message: 'The specified configuration does not exist.',
      });
    const all = [...this.#kept].flatMap(([other, text]) => (other.startsWith(kind) ? text : []));
    return xml(`<Result><IsTruncated>false</IsTruncated>${all.join('')}</Result>`);
  }

  async #policyStatus(request: AwsRequest): Promise<Response> {
    const reply = await this.#moto
      .send(new GetBucketPolicyCommand({ Bucket: request.bucket }))
      .catch(() => undefined);
    if (!reply?.Policy)
      return errorReply(request, {
        status: 404,
        code: 'NoSuchBucketPolicy',
        message: 'The bucket policy does not exist',
      });
    return xml(`<PolicyStatus><IsPublic>${isPublicPolicy(reply.Policy)}</IsPublic></PolicyStatus>`);
  }
}

const xml = (text: string) => new Response(text, { headers: { 'content-type': 'application/xml' } });

/** S3 gives a name to each rule that has come without one, and writes those of key filters in its own way. */
function asKept(setting: string): string {
  if (!/<(Lifecycle|Replication|Notification)Configuration\b/.test(setting)) return setting;
  const named = setting.replace(/(?<=<Name>)[ps](?=(?:re|uf)fix<\/Name>)/g, (letter) => letter.toUpperCase());
  return named.replace(
    /<(Rule|(?:CloudFunction|Queue|Topic)Configuration)>(.*?)<\/\1>/gs,
    (whole, kind: string, content: string) => {
      const name = kind === 'Rule' ? 'ID' : 'Id';
      return content.includes(`<${name}>`)
        ? whole
        : whole.replace('>', `><${name}>${randomUUID()}</${name}>`);
    },
  );
}
