/*
 * Stores CloudFront Functions in two stages, answers the calls that manage them, and runs their
 * code on a test event. Saving writes to DEVELOPMENT, and publishing hands the saved version to
 * LIVE. The order of the checks matters: a function must be found before its ETag is compared, and
 * the ETag must fit before anything is tested, published, changed or deleted. Requests for other
 * things get undefined.
 */
import { runInNewContext } from 'node:vm';
import { errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';
import { escapeXml, textOf } from '../xml.ts';

type Stage = 'DEVELOPMENT' | 'LIVE';

/** A function as it was saved, or as it was published. */
interface Version {
  /** The element with its settings, as the client has sent it. */
  config: string;
  code: string;
  eTag: string;
}

/** CloudFront Functions, which moto does not have. Here Node.js runs them. */
export class EdgeFunctions {
  /**
   * Each name has at most one version per stage.
   */
  readonly #stages: Record<Stage, Map<string, Version>> = { DEVELOPMENT: new Map(), LIVE: new Map() };

  forget(): void {
    for (const stage of Object.values(this.#stages)) stage.clear();
  }

  answer(request: AwsRequest, body: string): Response | undefined {
    const [, name, action] = /^\/2020-05-31\/function(?:\/([\w-]+))?(?:\/(\w+))?$/.exec(request.path) ?? [];
    if (request.service !== 'cloudfront' || !/\/function\b/.test(request.path)) return undefined;
    const { method, query, headers } = request;
    const refuse = (status: number, code: string) => errorReply(request, { status, code });
    const { DEVELOPMENT: saved, LIVE: live } = this.#stages;
    const stage = (query.Stage ?? 'DEVELOPMENT') as Stage;
    // Without a stage in the query both are listed, so a published function appears twice.
    if (!name && method === 'GET') return this.#list(query.Stage ? stage : undefined);

    const made = name ?? textOf(body, 'Name')!;
    // Only a creation comes without a name in the address; it takes the name from the body, which
    // must be new.
    if (!name && saved.has(made)) return refuse(409, 'FunctionAlreadyExists');
    const found = this.#stages[stage].get(made);
    // From here on a function named in the address has been found, on which the later uses of
    // found rely.
    if (name && !found) return refuse(404, 'NoSuchFunctionExists');
    const eTag = found?.eTag ?? '';
    if (method === 'GET')
      return action
        ? new Response(summary(made, stage, found!), { headers: { etag: eTag } })
        : new Response(found!.code, { headers: { etag: eTag, 'content-type': 'application/octet-stream' } });
    // Reading needs no ETag, so it is done before this. A creation has no name in the address and
    // passes.
    if (name && headers['if-match'] !== eTag) return refuse(412, 'PreconditionFailed');
    if (action === 'test') return new Response(test(made, found!, body));
    if (action === 'publish') {
      // Both stages now share one version object. An update puts a new object into DEVELOPMENT and
      // does not alter the old one, so LIVE keeps what was published until the next time.
      live.set(made, found!);
      return new Response(summary(made, 'LIVE', found!));
    }
    if (method === 'DELETE') {
      // A deletion takes the function out of both stages, whichever one the query names.
      saved.delete(made);
      live.delete(made);
      return new Response(null, { status: 204 });
    }
    // What is left is a creation or an update; both store a complete new version with a new ETag.
    const version: Version = {
      config: /<FunctionConfig>.*<\/FunctionConfig>/s.exec(body)?.[0] ?? '',
      code: decode(textOf(body, 'FunctionCode')),
      eTag: `V${Math.random().toString(36).slice(2, 10)}`,
    };
    saved.set(made, version);
    // An update names it in a header that is spelt so.
    const told = name ? { ettag: version.eTag } : { etag: version.eTag };
    return new Response(summary(made, 'DEVELOPMENT', version), { status: name ? 200 : 201, headers: told });
  }

  #list(stage: Stage | undefined): Response {
    const stages = stage ? [stage] : (['DEVELOPMENT', 'LIVE'] as const);
    const items = stages.flatMap((each) =>
      [...this.#stages[each]].map(([name, version]) => summary(name, each, version)),
    );
    return new Response(
      `<FunctionList><MaxItems>100</MaxItems><Quantity>${items.length}</Quantity><Items>${items.join('')}</Items></FunctionList>`,
    );
  }
}

/**
 * A missing element counts as empty text.
 */
const decode = (text = '') => Buffer.from(text, 'base64').toString();

const summary = (name: string, stage: Stage, { config }: Version) =>
  `<FunctionSummary><Name>${name}</Name><Status>${stage === 'LIVE' ? 'DEPLOYED' : 'UNPUBLISHED'}</Status>${config}<FunctionMetadata><FunctionARN>arn:aws:cloudfront::123456789012:function/${name}</FunctionARN><Stage>${stage}</Stage><LastModifiedTime>2027-01-02T00:00:00Z</LastModifiedTime></FunctionMetadata></FunctionSummary>`;

function test(name: string, version: Version, body: string): string {
  // The event is JSON, which is put into the script as the argument of the call, and the value of
  // the script's last expression comes back as a string.
  const event = decode(textOf(body, 'EventObject'));
  const result = { output: '', fault: '' };
  try {
    result.output = runInNewContext(
      `${version.code}\nJSON.stringify(handler(${event}))`,
      {},
      { timeout: 1000 },
    );
  } catch (error) {
    // Errors in the syntax, errors thrown by the handler and the timeout after a second all end
    // here. The answer is then still a test result, with an empty output and this message.
    result.fault = String(error);
  }
  const output = `<FunctionOutput>${escapeXml(wrap(result.output))}</FunctionOutput>`;
  return `<TestResult>${summary(name, 'DEVELOPMENT', version)}<ComputeUtilization>12</ComputeUtilization><FunctionExecutionLogs/><FunctionErrorMessage>${escapeXml(result.fault)}</FunctionErrorMessage>${output}</TestResult>`;
}

/** A response comes back as one, and a request as that. */
function wrap(output: string): string {
  // After a fault there is no output to parse. Otherwise a statusCode decides: 302 in it makes the
  // value a response, while one with only a uri is a request.
  if (!output) return '';
  const value = JSON.parse(output);
  return JSON.stringify(value.statusCode ? { response: value } : { request: value });
}
