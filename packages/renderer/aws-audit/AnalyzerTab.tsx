/*
 * Draws the Access Analyzer part of a bucket's evidence as a list of cards, one for each finding.
 * The list is handed to `SourceNotes`, which puts the warnings and limitations of this source
 * around it and decides whether the empty state may stand in its place.
 */
import type { AnalyzerFinding, BucketEvidence } from '@corvane/bridge/aws-audit/requests.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { ShieldCheck } from 'lucide-react';
import { Fact, Facts, SettingCard } from '../bucket-settings/index.ts';
import { formatExactTime } from '../text/formatDateTime.ts';
import { Badge, PageState } from '../ui/index.ts';
import { SourceNotes } from './SourceNotes.tsx';

/** Who has access to the bucket from outside, as the account's analyzers have found. */
export function AnalyzerTab({ evidence }: { evidence: BucketEvidence }) {
  // Without findings the child below is `false`, and `SourceNotes` then shows `nothing`, but only
  // if no warning concerns this source. The names of the analyzers tell the user what that answer
  // rests on.
  const { analyzers, findings } = evidence;
  return (
    <SourceNotes
      evidence={evidence}
      source="Access Analyzer"
      nothing={
        <PageState
          variant="empty"
          icon={<ShieldCheck />}
          title="No access from outside was found"
          description={`Looked at by ${analyzers.map(({ name }) => name).join(', ')}.`}
        />
      }
    >
      {findings.length > 0 && (
        <ul aria-label="Access Analyzer findings" className="grid gap-2">
          {findings.map((finding, index) => (
            <FindingCard key={finding.id ?? index} finding={finding} />
          ))}
        </ul>
      )}
    </SourceNotes>
  );
}

function FindingCard({ finding }: { finding: AnalyzerFinding }) {
  // A finding can lack any of these. The type is split wherever a capital follows a small letter,
  // so "ExternalAccess" reads "External Access", and the status "ACTIVE" becomes "active".
  const { findingType = 'Finding', status = '', ownerAccount, analyzerName, updatedAt, id, error } = finding;
  return (
    <SettingCard
      // As in "ExternalAccess".
      name={findingType.replace(/(?<=[a-z])(?=[A-Z])/g, ' ')}
      badges={<Badge variant="warning">{status.toLowerCase()}</Badge>}
    >
      {error && <p>{visibleText(error)}</p>}
      <Facts>
        <Fact name="Updated">{formatExactTime(updatedAt)}</Fact>
        {analyzerName && <Fact name="Analyzer">{visibleText(analyzerName)}</Fact>}
        {ownerAccount && <Fact name="Owner">{ownerAccount}</Fact>}
        {id && <Fact name="ID">{id}</Fact>}
      </Facts>
    </SettingCard>
  );
}
