/*
 * Reads, changes, tests and publishes CloudFront functions. A caller first gets the code and eTag
 * of the development stage, and hands that eTag back with each later step. CloudFront then refuses
 * the step if the function has changed in between, which `unlessChanged` turns into one error for
 * all of them. Saving yields a new eTag, so testing and publishing after it must use that one.
 * Visitors meet the live stage, which changes only by publishing.
 */
import type { CloudFront, DistributionSummary } from '@aws-sdk/client-cloudfront';
import type { EdgeFunction, FunctionTest, ListedFunction } from '@corvane/bridge/publish/edge.ts';
import { listDistributions, permitted, readPages, sendOrLook } from '../../delivery/index.ts';
import { hasCode, isPreconditionFailedError } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { isFilled, isText, requireInput, trimmed } from '../../requests/inputs.ts';

/**
 * Groups the stages by name, so a function with a development and a live stage gives one entry.
 * Its comment is that of the stage listed first.
 */
export async function listFunctions(cloudFront: CloudFront): Promise<ListedFunction[]> {
  const found = await permitted('cloudfront:ListFunctions', () =>
    readPages(
      async (page) => (await cloudFront.listFunctions(page)).FunctionList,
      'CloudFront returned a repeated function marker',
    ),
  );
  // Each stage of a function is listed for itself.
  return [...Map.groupBy(found, ({ Name }) => Name!)].map(([name, stages]) => ({
    name,
    comment: stages[0]!.FunctionConfig?.Comment ?? '',
    isPublished: stages.some(({ FunctionMetadata }) => FunctionMetadata?.Stage === 'LIVE'),
  }));
}

export async function getFunction(cloudFront: CloudFront, name: unknown): Promise<EdgeFunction> {
  requireName(name);
  const [saved, live, distributions] = await Promise.all([
    read(cloudFront, name, 'DEVELOPMENT'),
    read(cloudFront, name, 'LIVE').catch((error) => {
      // A function that was never published has no live stage, which is a normal case and leaves
      // `published` undefined. Other errors, such as a missing right, still fail the whole
      // request.
      if (hasCode(error, 'NoSuchFunctionExists')) return undefined;
      throw error;
    }),
    listDistributions(cloudFront),
  ]);
  // The code and eTag are those of the development stage. Of the live stage only the code is
  // passed on, so that the two can be compared.
  return {
    name,
    ...saved,
    published: live?.code,
    usedBy: distributions
      .filter((distribution) => eventsOf(distribution, name).length)
      .map(({ Id, DomainName }) => ({ distributionId: Id!, domainName: DomainName! })),
  };
}

async function read(cloudFront: CloudFront, Name: string, Stage: 'DEVELOPMENT' | 'LIVE') {
  const { FunctionCode, ETag = '' } = await permitted('cloudfront:GetFunction', () =>
    cloudFront.getFunction({ Name, Stage }),
  );
  return { code: new TextDecoder().decode(FunctionCode), eTag: ETag };
}

/** When a distribution runs a function: at a visitor's request, or before its answer. */
function eventsOf({ DefaultCacheBehavior, CacheBehaviors }: DistributionSummary, name: string): string[] {
  const behaviors = [DefaultCacheBehavior, ...(CacheBehaviors?.Items ?? [])];
  // Compares the end of the ARN from `:function/` on: for the name `redirect`, a function
  // `my-redirect` must not match. A function tied to several behaviors gives one event for each.
  return behaviors
    .flatMap((behavior) => behavior?.FunctionAssociations?.Items ?? [])
    .flatMap(({ FunctionARN, EventType }) => (FunctionARN?.endsWith(`:function/${name}`) ? EventType! : []));
}

/** Gives a function other code, and keeps its settings: an update would take its key-value store away. */
export async function updateFunction(
  cloudFront: CloudFront,
  { name: Name, eTag: IfMatch, code }: Record<'name' | 'eTag' | 'code', unknown>,
): Promise<{ eTag: string }> {
  requireName(Name);
  // Code of nothing but blanks is refused, yet what is sent is the text as typed, not trimmed.
  requireInput(isFilled(IfMatch) && isText(code) && code.trim(), 'The function needs some code');
  const { FunctionSummary } = await permitted('cloudfront:DescribeFunction', () =>
    cloudFront.describeFunction({ Name, Stage: 'DEVELOPMENT' }),
  );
  // Read just before the update and sent back as it is, because an update replaces the
  // configuration as a whole.
  const { FunctionConfig } = FunctionSummary!;
  const FunctionCode = new TextEncoder().encode(code);
  return await unlessChanged(() =>
    sendOrLook(
      async () => {
        const { ETag = '' } = await cloudFront.updateFunction({
          Name,
          IfMatch,
          FunctionConfig,
          FunctionCode,
        });
        return { eTag: ETag };
      },
      async () => {
        // Settles an update whose answer was lost: if the saved code is the wanted one, the update
        // has arrived, and its eTag is returned as if the answer had come. Otherwise `undefined`
        // says that it cannot be confirmed.
        const found = await read(cloudFront, Name, 'DEVELOPMENT');
        return found.code === code ? { eTag: found.eTag } : undefined;
      },
    ),
  );
}

export async function publishFunction(cloudFront: CloudFront, Name: string, IfMatch: string): Promise<void> {
  await unlessChanged(() => cloudFront.publishFunction({ Name, IfMatch }));
}

/** Fails when the function does: CloudFront answers well all the same. */
export async function testFunction(
  cloudFront: CloudFront,
  { name: Name, eTag: IfMatch, path }: Record<'name' | 'eTag' | 'path', unknown>,
): Promise<FunctionTest> {
  requireName(Name);
  requireInput(isFilled(IfMatch), 'Save the function first');
  // Leaves exactly one slash in front and escapes blanks: both `docs/a b` and `//docs/a b` become
  // `/docs/a%20b`.
  const uri = encodeURI(`/${trimmed(path).replace(/^\/+/, '')}`);
  const events = (await listDistributions(cloudFront)).flatMap((each) => eventsOf(each, Name));
  // The event must suit the way the function is used. The first use found decides; a function that
  // no distribution uses yet is tested with a visitor's request.
  const eventType = events[0] ?? 'viewer-request';
  // A `response` is there only for `viewer-response`. In the other case the spread of `false` adds
  // no field, and a function that reads `event.response` fails its test.
  const event = {
    version: '1.0',
    context: { eventType },
    viewer: { ip: '198.51.100.1' },
    request: {
      method: 'GET',
      uri,
      querystring: {},
      headers: { host: { value: 'www.example.com' } },
      cookies: {},
    },
    ...(eventType === 'viewer-response' && {
      response: { statusCode: 200, statusDescription: 'OK', headers: {}, cookies: {} },
    }),
  };
  const { TestResult } = await unlessChanged(() =>
    cloudFront.testFunction({
      Name,
      IfMatch,
      Stage: 'DEVELOPMENT',
      EventObject: new TextEncoder().encode(JSON.stringify(event)),
    }),
  );
  const { FunctionErrorMessage, FunctionOutput, FunctionExecutionLogs, ComputeUtilization } =
    TestResult ?? {};
  // Throwing matters to callers: one that gets a result may take the version as having passed.
  if (FunctionErrorMessage) throw codedError('FunctionFailed', FunctionErrorMessage);
  return {
    output: FunctionOutput ?? '',
    logs: FunctionExecutionLogs ?? [],
    utilization: Number(ComputeUtilization ?? 0),
  };
}

async function unlessChanged<Result>(work: () => Promise<Result>): Promise<Result> {
  try {
    return await work();
  } catch (error) {
    // A stale eTag can show itself in two ways, and both mean the same to the user. Everything
    // else passes through untouched.
    if (!isPreconditionFailedError(error) && !hasCode(error, 'InvalidIfMatchVersion')) throw error;
    throw codedError(
      'PreconditionFailed',
      'The function was changed elsewhere. Load it again before you go on.',
    );
  }
}

function requireName(name: unknown): asserts name is string {
  // Takes 1 to 64 letters, digits, underscores and hyphens. Without colons and slashes, a name
  // cannot stretch over other parts of an ARN in `eventsOf`.
  requireInput(isText(name) && /^[\w-]{1,64}$/.test(name), 'Choose a function');
}
