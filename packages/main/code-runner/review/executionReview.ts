import { hash } from 'node:crypto';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { DeveloperExecutionContext } from '../preflight/prepareDeveloperExecutionContext.ts';

/** One line of a review, or a label above a list. */
export interface Fact {
  label: string;
  value: string | readonly string[];
}

/** What is to run, and as whom. */
export interface DeveloperExecutionReviewRequest {
  kind: 'code' | 'cli';
  /** The question to the user. */
  summary: string;
  /** The Regions that it works in. */
  region: string;
  profileName: string | null;
  context: Pick<DeveloperExecutionContext, 'identity' | 'credentialSummary'>;
  /** What it may touch, need and cost. */
  authorizationReview: readonly Fact[];
  /** All of it. */
  source: string;
}

/** What the user is shown. */
export interface ExecutionReviewContent {
  title: string;
  summary: string;
  /** In groups that belong together. */
  facts: readonly (readonly Fact[])[];
  sourceLabel: string;
  source: string;
  footnote: string;
  approveLabel: string;
}

const words = {
  code: {
    title: 'Review code execution',
    approveLabel: 'Execute code',
    sourceLabel: 'Source to execute',
    length: 'Code length',
  },
  cli: {
    title: 'Review AWS CLI execution',
    approveLabel: 'Run command',
    sourceLabel: 'Script to run',
    length: 'Script length',
  },
};

export function describeExecution(request: DeveloperExecutionReviewRequest): ExecutionReviewContent {
  const { kind, summary, region, profileName, context, authorizationReview, source } = request;
  const { length, ...labels } = words[kind];
  return {
    ...labels,
    summary,
    facts: [
      [
        { label: 'Profile', value: visibleName(profileName?.trim() || 'active AWS session') },
        { label: 'AWS account', value: context.identity.account },
        { label: 'Principal', value: visibleName(context.identity.arn) },
        { label: 'Region', value: visibleName(region) },
        { label: 'Credentials', value: context.credentialSummary },
      ],
      authorizationReview,
      [
        { label: length, value: `${Buffer.byteLength(source)} bytes` },
        { label: 'SHA-256', value: hash('sha256', source) },
      ],
    ],
    source,
    footnote:
      'AWS resource policies, permission boundaries, SCPs, service-side fan-out, and final charges are enforced by AWS and cannot be fully simulated by the desktop app.',
  };
}
