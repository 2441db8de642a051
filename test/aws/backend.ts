/*
 * Stands between the tests' requests and moto, a local imitation of AWS. A request is first
 * offered to a chain of checks and imitations, which may answer it at once; if none does, it is
 * passed on to moto with its body as a stream, and moto's reply is completed on the way back. The
 * helpers for Regions, owners, settings and annotations share one S3 client that speaks to moto
 * directly, past these checks. What they remember has to follow what moto holds, so buckets that
 * come and go, and a full erase, make them forget.
 */
import { once } from 'node:events';
import http, { type IncomingMessage, type OutgoingHttpHeaders } from 'node:http';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { S3Client } from '@aws-sdk/client-s3';
import { type AccessKey, readNewKey, refuseAccess } from './accessKeys.ts';
import { errorReply } from './awsError.ts';
import type { Body } from './line.ts';
import { refuseAcl } from './missing/acls.ts';
import { Annotations } from './missing/annotations.ts';
import { CloudFront } from './missing/cloudFront.ts';
import { refuseCondition, writesOnCondition } from './missing/conditions.ts';
import { badDigest, checkMd5, WrongDigest } from './missing/contentMd5.ts';
import { answerPreflight, corsHeaders } from './missing/cors.ts';
import { deleteUnchanged } from './missing/deletions.ts';
import { EdgeFunctions } from './missing/edgeFunctions.ts';
import { formFault, readForm } from './missing/forms.ts';
import { longPoll } from './missing/longPoll.ts';
import { refuseSize } from './missing/multipartSize.ts';
import { answerObjectLock, objectLockOperation, refuseRetention } from './missing/objectLock.ts';
import { Owners } from './missing/owners.ts';
import { refusePolicy } from './missing/policies.ts';
import { Regions } from './missing/regions.ts';
import { refuseRestore } from './missing/restores.ts';
import { Settings } from './missing/settings.ts';
import { type AwsRequest, bucketInHost, type Match, matches } from './request.ts';
import { Turns } from './turns.ts';

/** Answers requests in place of moto, for services that it lacks. */
export interface Answer {
  match: Match;
  reply(request: AwsRequest, body: string): Response | Promise<Response>;
}

/**
 * The body may be a stream still being received or a list of chunks; an empty list stands for no
 * content.
 */
export interface Reply {
  status: number;
  headers: OutgoingHttpHeaders;
  body: Body;
}

/** AWS as the tests see it: moto, with what it lacks added. */
export class Backend {
  #endpoint: string;
  /**
   * This is the caller's own array, not a copy: keys that moto hands out are added to it, and
   * changes made outside take effect here.
   */
  #accessKeys: AccessKey[];
  #answers: Answer[];
  /**
   * Connections are kept open and used again, by the S3 client below as well as by forwarded
   * requests.
   */
  #agent = new http.Agent({ keepAlive: true });
  #moto: S3Client;
  #regions: Regions;
  #owners: Owners;
  #settings: Settings;
  #annotations: Annotations;
  #cloudFront = new CloudFront();
  #edgeFunctions = new EdgeFunctions();
  readonly #turns = new Turns();

  constructor(endpoint: string, accessKeys: AccessKey[], answers: Answer[]) {
    this.#endpoint = endpoint;
    this.#accessKeys = accessKeys;
    this.#answers = answers;
    this.#moto = new S3Client({
      endpoint,
      region: 'us-east-1',
      credentials: { accessKeyId: 'backend', secretAccessKey: 'backend' },
      requestHandler: { httpAgent: this.#agent },
    });
    this.#regions = new Regions(this.#moto);
    this.#owners = new Owners(this.#moto);
    this.#settings = new Settings(this.#moto);
    this.#annotations = new Annotations(this.#moto);
  }

  /** Whether a request can only be answered with its whole body at hand. These bodies are short. */
  needsWhole(request: AwsRequest): boolean {
    // A PUT with a bucket but no key changes the bucket, not an object, so its body is a short
    // document.
    const { service, method, bucket, key, operation } = request;
    const isSetting = method === 'PUT' && !!bucket && !key;
    // An ordinary upload to S3 matches none of these, and its body can flow through without being
    // held in memory.
    return (
      service !== 's3' ||
      isSetting ||
      operation === 'CompleteMultipartUpload' ||
      operation === 'DeleteObjects' ||
      operation === 'PutObjectAnnotation' ||
      operation === 'PutObjectAcl' ||
      objectLockOperation.test(operation ?? '') ||
      this.#answers.some(({ match }) => matches(request, match))
    );
  }

  /** To be held while a request is answered: what depends on the object happens before others change that. */
  async takeTurn(request: AwsRequest): Promise<Disposable | undefined> {
    const { method, bucket, key } = request;
    // Reads don't wait, nor do requests without a key. A PUT of `a` to the bucket `films` takes
    // its turn under `films/a`, so writes to other objects are not held up by it.
    if (!key || /GET|HEAD/.test(method)) return undefined;
    return await this.#turns.take(`${bucket}/${key}`, writesOnCondition(request));
  }

  /** What AWS answers at once, without taking the request's body: most often an error. */
  async answer(request: AwsRequest, message: IncomingMessage, whole?: Buffer): Promise<Reply | undefined> {
    const answer = this.#answers.find(({ match }) => matches(request, match));
    // The first reply that is not undefined wins and the rest is not run, so the order matters.
    // The answers given to the constructor come even before the signature is checked; everything
    // after `refuseAccess` can count on a request that passed it. A body that was not collected
    // counts as empty text here.
    const response =
      (await answer?.reply(request, whole?.toString() ?? '')) ??
      refuseAccess(request, message, this.#accessKeys, whole) ??
      this.#edgeFunctions.answer(request, whole?.toString() ?? '') ??
      this.#cloudFront.answer(request, whole?.toString() ?? '') ??
      (await answerPreflight(request, this.#moto)) ??
      (await this.#regions.redirect(request)) ??
      (await this.#owners.refuse(request, this.#accountOf(request))) ??
      (await refuseAcl(request, whole?.toString() ?? '', this.#moto)) ??
      (await refusePolicy(request, whole?.toString() ?? '', this.#moto)) ??
      (await refuseCondition(request, this.#moto)) ??
      (await deleteUnchanged(request, whole?.toString() ?? '', this.#moto)) ??
      (await refuseSize(request, whole?.toString() ?? '', this.#moto)) ??
      (await this.#annotations.answer(request, whole)) ??
      (await this.#annotations.beginCopy(request)) ??
      (await refuseRestore(request, this.#moto)) ??
      refuseRetention(request, whole?.toString() ?? '') ??
      (await answerObjectLock(request, whole?.toString() ?? '', this.#moto)) ??
      (await this.#settings.answer(request, whole));
    // Undefined means that nobody had an answer, and the request is still to be forwarded.
    return response && toReply(response);
  }

  /** Lets moto do what the request asks for. Nothing is done when `gone` comes before the body's end. */
  async forward(
    request: AwsRequest,
    message: IncomingMessage,
    body: Body,
    gone: AbortSignal,
  ): Promise<Reply> {
    // These two headers concern the connection to the client, not the one to moto, and are left
    // out.
    const { connection, expect, ...headers } = message.headers;
    if (request.operation === 'PostObject') return await this.#storeForm(request, body, gone);
    const bucket = bucketInHost(request);
    const account = this.#accountOf(request);
    // Waiting for a message can take several questions to moto, so the body is read once as text
    // and each question is a request of its own.
    if (request.operation === 'ReceiveMessage') {
      const ask = (input: string) => this.#ask(headers, account, input);
      return toReply(await longPoll(await text(body as AsyncIterable<Uint8Array>), ask, gone));
    }
    // A bucket named in the host moves to the front of the path: `/film` sent to the bucket
    // `films` becomes `/films/film`, with a plain host. The limit on the number of buckets is cut
    // out, so moto doesn't apply it.
    const onward = http.request(this.#endpoint, {
      agent: this.#agent,
      method: request.method,
      path: `${bucket ? `/${bucket}` : ''}${message.url!.replace(/max-buckets=\d+/, '')}`,
      headers: {
        ...headers,
        ...(bucket && { host: 'localhost' }),
        ...(account && { 'x-moto-account-id': account }),
      },
    });
    // Listening starts before the body is sent, as moto may reply before it has read everything.
    // `once` also rejects when the request fails.
    const replied = once(onward, 'response') as Promise<[IncomingMessage]>;
    const checked = request.headers['content-md5'] ? checkMd5(body, request) : body;
    // Both must succeed. When `gone` fires or the digest is wrong, the pipeline destroys the
    // request to moto, which then doesn't get a complete body.
    const sent = Promise.all([replied, pipeline(checked, onward, { signal: gone })]);
    // A wrong digest becomes an empty reply, answered below as an error of S3; other failures go
    // on to the caller.
    const [[reply]] = await sent.catch((error) => {
      if (error instanceof WrongDigest) return [[undefined]];
      throw error;
    });
    if (!reply) return toReply(errorReply(request, badDigest));
    // This status text marks a failure inside moto rather than an error of AWS. The last line of
    // the body becomes the message, since a Python traceback ends with the error itself.
    if (reply.statusMessage === 'moto failed') {
      const reason = (await text(reply)).trim().split('\n').pop();
      return toReply(
        errorReply(request, { status: 501, code: 'NotImplemented', message: `moto: ${reason}` }),
      );
    }
    return await this.#complete(request, { status: reply.statusCode!, headers: reply.headers, body: reply });
  }

  /** Stores the file of a web page's form: moto takes any form, and forgets the file's type. */
  async #storeForm(request: AwsRequest, body: Body, gone: AbortSignal): Promise<Reply> {
    const { bucket = '' } = request;
    const form = await readForm(request, body);
    const region = await this.#regions.of(bucket);
    const fault = formFault(form, { bucket, region }, this.#accessKeys);
    // Fetched before the fault is reported, because a web page can read an error from another
    // origin only with these headers.
    const headers = await corsHeaders(request, this.#moto);
    if (fault) return toReply(errorReply(request, { ...fault, headers }));
    const key = form.fields.get('key')!;
    // The key stands in the form and not in the URL, so the request learns it here.
    request.key = key;
    // The key is encoded but keeps its slashes: `a b/c` becomes `a%20b/c`. The length is stated
    // because moto gets the bare file, without the form around it.
    const onward = http.request(this.#endpoint, {
      agent: this.#agent,
      method: 'PUT',
      path: `/${bucket}/${encodeURIComponent(key).replaceAll('%2F', '/')}`,
      headers: {
        authorization: 'AWS4-HMAC-SHA256 Credential=backend/20270101/us-east-1/s3/aws4_request',
        'content-type': form.fields.get('content-type') ?? 'binary/octet-stream',
        'content-length': form.size,
      },
    });
    const replied = once(onward, 'response') as Promise<[IncomingMessage]>;
    const [[reply]] = await Promise.all([replied, pipeline(form.file, onward, { signal: gone })]);
    const { statusCode = 500, headers: told } = reply;
    if (statusCode >= 300) return { status: statusCode, headers: { ...told, ...headers }, body: reply };
    // The unread body has to be drained, or the connection would not become free for the next
    // request.
    reply.resume();
    return { status: 204, headers: { ...headers, etag: told.etag }, body: [] };
  }

  /** Sends moto a request of a service that speaks JSON, in another one's name. */
  #ask(headers: IncomingMessage['headers'], account: string | undefined, body: string): Promise<Response> {
    // The original headers are not passed on as a whole: a content length, for one, would not fit
    // the new body.
    const { authorization = '', 'x-amz-target': target } = headers;
    return fetch(this.#endpoint, {
      method: 'POST',
      headers: {
        authorization,
        'x-amz-target': String(target),
        ...(account && { 'x-moto-account-id': account }),
      },
      body,
    });
  }

  /**
   * Moto is emptied first; if the helpers forgot earlier, a request in between could teach them
   * the old state again. Access keys stay known, including those handed out since the start.
   */
  async erase(): Promise<void> {
    await fetch(`${this.#endpoint}/moto-api/reset`, { method: 'POST' });
    this.#regions.forget();
    this.#owners.forget();
    this.#settings.forget();
    this.#annotations.forget();
    this.#cloudFront.forget();
    this.#edgeFunctions.forget();
  }

  /**
   * Keeps restores from ending until the returned function is called. For `unset` the transition
   * is undefined, and JSON leaves it out.
   */
  async holdRestores(): Promise<() => Promise<void>> {
    const change = async (name: 'set' | 'unset', transition?: object) => {
      const body = JSON.stringify({ model_name: 's3::keyrestore', transition });
      await fetch(`${this.#endpoint}/moto-api/state-manager/${name}-transition`, { method: 'POST', body });
    };
    // Its restores end when they have been looked at so often.
    await change('set', { progression: 'manual', times: 1e9 });
    return () => change('unset');
  }

  /**
   * Closes the kept connections, which could otherwise keep the process alive. Moto itself is not
   * stopped here.
   */
  stop(): void {
    this.#agent.destroy();
  }

  /**
   * Undefined for an unknown key and for one without an account; then moto isn't told of any
   * account.
   */
  #accountOf({ accessKeyId }: AwsRequest): string | undefined {
    return this.#accessKeys.find((key) => key.accessKeyId === accessKeyId)?.account;
  }

  /** Learns from moto's reply what later requests need, and adds to it what it lacks. */
  async #complete(request: AwsRequest, reply: Reply): Promise<Reply> {
    const { operation = '', bucket, query } = request;
    // A request that failed changed nothing, so nothing is learned from it.
    if (reply.status >= 300) return reply;
    // A bucket made or deleted may make the known Regions wrong, so all are forgotten; of the
    // settings, just those of this bucket.
    if (/^(Create|Delete)Bucket$/.test(operation)) {
      this.#regions.forget();
      this.#settings.forget(bucket);
    }
    if (operation === 'CreateBucket') this.#owners.note(bucket!, this.#accountOf(request));
    this.#settings.keep(request);
    // Ends what `beginCopy` started in `answer`, now that moto has made the copy.
    if (operation === 'CopyObject') await this.#annotations.endCopy(request);
    // The start of the name is enough, so AssumeRoleWithWebIdentity counts as well.
    const hasKey = /^(AssumeRole|Get(Session|Federation)Token|CreateAccessKey)/.test(operation);
    // The SDK adds `x-id` by itself, so it doesn't count as a parameter. A list with
    // `max-buckets=2` is completed here; a plain one passes through unread.
    const isList = operation === 'ListBuckets' && Object.keys(query).some((name) => name !== 'x-id');
    if (!hasKey && !isList) return reply;
    let xml = await text(reply.body as AsyncIterable<Uint8Array>);
    if (isList) xml = await this.#regions.completeList(request, xml);
    const key = hasKey && readNewKey(xml);
    // From now on requests signed with the new key are recognised. It carries no account, so
    // `#accountOf` finds none for it.
    if (key) this.#accessKeys.push(key);
    // The text may have changed and is counted in bytes, so the content length is set anew; moto's
    // would cut the reply short or leave the client waiting.
    const body = Buffer.from(xml);
    return { ...reply, headers: { ...reply.headers, 'content-length': body.length }, body: [body] };
  }
}

/** Puts an answer that was made here into the form of those that come from moto. */
export function toReply(response: Response): Reply {
  // A response without a body has null there, which becomes an empty list so that it can be sent
  // like the others.
  return {
    status: response.status,
    headers: Object.fromEntries(response.headers),
    body: response.body ?? [],
  };
}
