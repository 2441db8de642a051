import type { FunctionConfiguration, Lambda } from '@aws-sdk/client-lambda';
import type { FunctionSummary } from '@corvane/bridge/lambda/functions.ts';
import { hasCode } from '../../errors/awsErrors.ts';

/** Of so many functions at a time the tags are read. */
const batchSize = 5;
/** The second one is what Corvane was called before. */
const creators = ['Corvane', 'Mirelo'];

/** Lists the functions of a Region that Corvane has made, as many as asked for. */
export async function listOwnFunctions(lambda: Lambda, most: number): Promise<FunctionSummary[]> {
  const found: FunctionSummary[] = [];
  let failure: unknown;
  let Marker: string | undefined;
  do {
    const { Functions = [], NextMarker } = await lambda.listFunctions({ MaxItems: 50, Marker });
    Marker = NextMarker;
    const functions = Functions.filter(({ FunctionArn }) => FunctionArn);
    for (let at = 0; at < functions.length && found.length < most; at += batchSize) {
      const batch = functions.slice(at, at + batchSize);
      const tags = await Promise.allSettled(
        batch.map(({ FunctionArn }) => lambda.listTags({ Resource: FunctionArn })),
      );
      for (const [index, each] of batch.entries()) {
        const read = tags[index]!;
        if (read.status === 'rejected') {
          console.warn(`Could not read tags for ${each.FunctionName}:`, read.reason);
          if (!hasCode(read.reason, 'ResourceNotFoundException')) failure ??= read.reason;
        } else if (creators.includes(read.value.Tags?.CreatedBy ?? '') && found.length < most) {
          found.push(summarize(each));
        }
      }
    }
  } while (Marker && found.length < most);
  // Somebody who may not read any tags has not been told that there are no functions.
  if (found.length === 0 && failure) throw failure;
  return found;
}

export function summarize(configuration: FunctionConfiguration): FunctionSummary {
  return {
    functionName: configuration.FunctionName ?? '',
    functionArn: configuration.FunctionArn ?? '',
    runtime: configuration.Runtime ?? '',
    description: configuration.Description ?? '',
    memorySize: configuration.MemorySize ?? 128,
    timeout: configuration.Timeout ?? 3,
    lastModified: configuration.LastModified ?? '',
    codeSize: configuration.CodeSize ?? 0,
    handler: configuration.Handler ?? '',
  };
}
