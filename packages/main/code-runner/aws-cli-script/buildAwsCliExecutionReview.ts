import { visibleName } from '@corvane/bridge/visibleText.ts';
import { emptiesBucket, likelyPermissions } from './likelyPermissions.ts';
import type { ParsedAwsCliCommand } from './parseAwsCliScript.ts';

/** What a script will touch, need and cost, as far as its words tell. Each text is a single line. */
export interface AwsCliExecutionReview {
  resources: string[];
  permissions: string[];
  requestAndCostSummary: string;
  blastRadius: string;
}

/** Sums up a script for the user who is to approve it. */
export function buildAwsCliExecutionReview(commands: ParsedAwsCliCommand[]): AwsCliExecutionReview {
  const resources = new Set(commands.flatMap(namedResources).map(visibleName));
  const permissions = new Set(commands.flatMap(likelyPermissions));
  const mutating = commands.filter((command) => command.mutating).length;
  return {
    resources: resources.size
      ? [...resources]
      : ['No resource was explicit; the operation may be account- or service-wide.'],
    permissions: permissions.size
      ? [...permissions]
      : ['AWS determines the required IAM actions for the submitted operation.'],
    requestAndCostSummary: commands.some(fansOut)
      ? `At least ${commands.length} CLI process invocation(s); high-level S3 commands can fan out into many LIST/GET/PUT/DELETE requests, bytes transferred, storage, and service charges.`
      : `At least ${commands.length} AWS API request(s). AWS request, storage, transfer, Lambda, or monitoring charges may apply according to the exact arguments and account pricing.`,
    blastRadius: mutating
      ? `${mutating} of ${commands.length} command(s) can create, modify, or delete resources allowed by the reviewed principal.`
      : 'The parsed commands are read-only, but reads can still incur request, data-transfer, or service charges.',
  };
}

function fansOut(command: ParsedAwsCliCommand): boolean {
  const { service, operation } = command;
  return (
    (service === 's3' && ['cp', 'mv', 'sync', 'rm'].includes(operation.toLowerCase())) ||
    emptiesBucket(command)
  );
}

function namedResources({ service, args }: ParsedAwsCliCommand): string[] {
  const named = (label: string, option: string) => {
    const value = optionValue(args, option);
    return value ? [`${label}: ${value}`] : [];
  };
  const bucket = optionValue(args, '--bucket');
  const key = optionValue(args, '--key');
  return [
    ...(bucket ? [`s3://${bucket}${key ? `/${key}` : ''}`] : []),
    ...args.filter((word) => /^s3:\/\/[a-z\d]/i.test(word)),
    ...named('Lambda function', '--function-name'),
    ...named('CloudFront distribution', '--distribution-id'),
    ...named(`${service} resource`, '--name'),
    ...named(`${service} resource`, '--id'),
    ...args.flatMap((word) => {
      const file = fileReference.exec(word)?.[1];
      return file ? [`Contents of a local file: ${file}`] : [];
    }),
  ];
}

/** The AWS CLI replaces such a value by what is in the file, wherever it stands. */
const fileReference = /(?:^|=)(fileb?:\/\/.*)$/s;

/** Of an option given twice the AWS CLI takes the last. What it reads from a file is not known here. */
function optionValue(args: string[], option: string): string | undefined {
  const values = args.flatMap((word, index) => {
    const [name, ...value] = word.split('=');
    if (name!.toLowerCase() !== option) return [];
    return [value.length ? value.join('=') : (args[index + 1] ?? '')];
  });
  const value = values.at(-1);
  return value && !fileReference.test(value) ? value : undefined;
}
