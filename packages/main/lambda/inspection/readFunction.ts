/*
 * Reads one function, by name or ARN, in two depths. Both ways start with getFunction, whose
 * answer holds the configuration and a temporary address of the package. describeFunction passes
 * that address on, whereas readSources downloads from it, unpacks the source files and decides
 * whether they can be edited. The revisionId comes from the same answer, so it belongs to what was
 * read.
 */
import type { Lambda } from '@aws-sdk/client-lambda';
import type { FunctionDetails, SourceFile } from '@corvane/bridge/lambda/functions.ts';
import { downloadPackage } from '../downloadPackage.ts';
import { summarize } from './listOwnFunctions.ts';
import { extractFilesFromZip, zipFileEntryCount } from './sourceFiles.ts';

interface DescribedFunction {
  configuration: FunctionDetails;
  codeLocation: string | undefined;
  revisionId: string | undefined;
}

/** Tells how a function is set up, and where its package can be had for some minutes. */
export async function describeFunction(lambda: Lambda, FunctionName: string): Promise<DescribedFunction> {
  const { Configuration = {}, Code } = await lambda.getFunction({ FunctionName });
  // The ARN is taken out here so that spreading the rest does not put it into the details.
  const { functionArn, ...summary } = summarize(Configuration);
  const { Layers = [], VpcConfig = {} } = Configuration;
  return {
    configuration: {
      ...summary,
      environment: Configuration.Environment?.Variables ?? {},
      tracingMode: Configuration.TracingConfig?.Mode ?? 'PassThrough',
      architecture: Configuration.Architectures?.[0] ?? 'x86_64',
      role: Configuration.Role ?? '',
      layers: Layers.flatMap(({ Arn }) => Arn || []),
      ephemeralStorageMb: Configuration.EphemeralStorage?.Size,
      vpcSubnetIds: VpcConfig.SubnetIds ?? [],
      vpcSecurityGroupIds: VpcConfig.SecurityGroupIds ?? [],
    },
    codeLocation: Code?.Location,
    revisionId: Configuration.RevisionId,
  };
}

interface FunctionSources {
  files: SourceFile[];
  /** Of all files in the package. */
  entryCount: number;
  /**
   * True only if the package's one file was also read as source, without damage.
   */
  singleFile: boolean;
  revisionId: string | undefined;
}

/** Reads the source files of a function. */
export async function readSources(lambda: Lambda, FunctionName: string): Promise<FunctionSources> {
  const { Code, Configuration } = await lambda.getFunction({ FunctionName });
  if (!Code?.Location) throw new Error('No code location available');
  const zip = await downloadPackage(lambda, Code.Location, {
    limit: { bytes: 10 * 1024 * 1024, otherwise: 'Deployment package too large (>10MB)' },
  });
  const files = extractFilesFromZip(zip);
  const entryCount = zipFileEntryCount(zip);
  // Both counts are needed: index.mjs with logo.png gives 2 entries but 1 source file, and
  // logo.png alone gives 1 entry but none. The second count also guards files[0].
  const singleFile = entryCount === 1 && files.length === 1 && isWhole(files[0]!);
  return { files, entryCount, singleFile, revisionId: Configuration?.RevisionId };
}

/** What was written in another encoding would be damaged by an edit. */
function isWhole({ content }: SourceFile): boolean {
  // Decoding as UTF-8 puts U+FFFD in place of invalid bytes, and saving would write that instead
  // of them.
  return !content.includes('\ufffd');
}
