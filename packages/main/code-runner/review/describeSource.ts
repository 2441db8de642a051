import { buildAwsCliExecutionReview } from '../aws-cli-script/buildAwsCliExecutionReview.ts';
import type { ParsedAwsCliCommand } from '../aws-cli-script/parseAwsCliScript.ts';
import type { DeveloperExecutionReviewRequest } from './executionReview.ts';

/** What can be said of a source before it is known as whom it would run. */
export type Described = Omit<DeveloperExecutionReviewRequest, 'profileName' | 'context'>;

/** These run in a sandbox; all others are programs like any that the user starts. */
const sandboxed = ['javascript', 'typescript'];

export function describeCode({
  code,
  language,
  region,
}: {
  code: string;
  language: string;
  region: string;
}): Described {
  return {
    kind: 'code',
    summary: `Execute ${language} code with the active AWS session?`,
    region,
    authorizationReview: [
      { label: 'Resources', value: 'Any AWS resource addressable by the source code.' },
      {
        label: 'Likely permissions',
        value: 'Any action allowed to the reviewed principal; arbitrary source cannot be safely inferred.',
      },
      {
        label: 'Cost/blast radius',
        value:
          'Not bounded by Corvane. The source can issue repeated requests, transfer bytes, and create, modify, or delete resources.',
      },
      {
        label: 'Local access',
        value: sandboxed.includes(language)
          ? 'The snippet runs in the restricted script sandbox: it loads only the modules allowed there, and reads and writes only files in a scratch folder of its own. It has outbound network access.'
          : "This language runs as a native child process with outbound network access and the desktop user's operating-system permissions. Execute only source you fully trust.",
      },
    ],
    source: code,
  };
}

/** `region` is that of the commands which name none. */
export function describeScript(
  script: string,
  commands: readonly ParsedAwsCliCommand[],
  region: string,
): Described {
  const services = new Set(commands.map(({ service }) => service));
  const regions = new Set(commands.map((command) => command.region ?? region));
  const review = buildAwsCliExecutionReview([...commands]);
  return {
    kind: 'cli',
    summary: `Run ${commands.length} AWS CLI ${commands.length === 1 ? 'command' : 'commands'} for ${[...services].join(', ')}?`,
    region: [...regions].join(', '),
    authorizationReview: [
      { label: 'Resources', value: review.resources },
      { label: 'Likely IAM actions', value: review.permissions },
      { label: 'Request/cost review', value: review.requestAndCostSummary },
      { label: 'Blast radius', value: review.blastRadius },
    ],
    source: script,
  };
}
