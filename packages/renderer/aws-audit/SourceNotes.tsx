import type { BucketEvidence } from '@corvane/bridge/aws-audit/requests.ts';
import type { ReactNode } from 'react';
import { InlineNotice } from '../ui/index.ts';

interface Props {
  evidence: BucketEvidence;
  source: 'CloudTrail' | 'Access Analyzer';
  /** What it has told, if anything. */
  children: ReactNode;
  /** Stands there otherwise, unless something was in the way: nobody must take that for "none". */
  nothing: ReactNode;
}

/** What one source of evidence has told, between what is missing of it and what it never tells. */
export function SourceNotes({ evidence: { warnings, limitations }, source, children, nothing }: Props) {
  const isOfTrail = (text: string) => text.startsWith('CloudTrail');
  const isAboutSource = (text: string) => isOfTrail(text) === (source === 'CloudTrail');
  const problems = warnings.filter(isAboutSource);
  return (
    <>
      {problems.map((problem) => (
        <InlineNotice key={problem} variant="warning">
          {problem}
        </InlineNotice>
      ))}
      {children || (problems.length === 0 && nothing)}
      <p className="text-muted text-xs">{limitations.filter(isAboutSource).join(' ')}</p>
    </>
  );
}
