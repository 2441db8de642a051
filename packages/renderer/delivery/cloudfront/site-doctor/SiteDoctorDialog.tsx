/*
 * Diagnoses one distribution and shows one of four things: progress, a failure, that there are no
 * S3 origins, or the findings. `useSiteDoctor` supplies the reading, the way to apply a fix and
 * the id of the fix under way, and the dialog itself only remembers which fix is unfolded. A
 * finding with a fix gets a button that unfolds `SiteDoctorFixReview`. Confirming there passes the
 * fix back together with the diagnosis it came from. While a fix is being applied, the dialog can
 * be neither closed nor run again.
 */
import type { SiteDiagnosis } from '@corvane/bridge/delivery/siteDoctor.ts';
import { Stethoscope } from 'lucide-react';
import { useState } from 'react';
import { messageOf } from '../../../answers/messageOf.ts';
import { dataOf } from '../../../requests/index.ts';
import {
  Button,
  DialogBody,
  FramedDialogFooter,
  InlineNotice,
  PageState,
  WorkDialog,
} from '../../../ui/index.ts';
import { FindingRow } from './FindingRow.tsx';
import { SiteDoctorFixReview } from './SiteDoctorFixReview.tsx';
import { useSiteDoctor } from './useSiteDoctor.ts';

interface Props {
  distributionId: string;
  onClose: () => void;
}

/** Says why a site on a bucket answers 403 or shows wrong pages, and mends what the user has looked over. */
export function SiteDoctorDialog({ distributionId, onClose }: Props) {
  // `applying` is the id of the fix under way, or undefined. The dialog needs only whether there
  // is one, while the findings need to know which.
  const { reading, apply, applying } = useSiteDoctor(distributionId);
  // A fix that is made of something else by now has another one, and closes.
  const [expanded, setExpanded] = useState<string>();
  // A failed run hides any earlier answer, so that old findings and their fixes do not stand
  // beside the failure notice.
  const diagnosis = reading.isError ? undefined : dataOf(reading);
  // Until the diagnosis is there, the description names the id alone: "Checks E1 for …", later
  // "Checks E1 (e1.cloudfront.net) for …".
  const domain = diagnosis ? ` (${diagnosis.domainName})` : '';
  return (
    <WorkDialog
      open
      onOpenChange={() => !applying && onClose()}
      hideClose={!!applying}
      title={
        <span className="flex items-center gap-2">
          <Stethoscope aria-hidden className="size-4.5 text-muted" />
          S3 site doctor
        </span>
      }
      description={`Checks ${distributionId}${domain} for the usual causes of 403s and wrong pages on S3-backed sites. Fixes are previewed before anything changes.`}
      className="max-w-4xl"
    >
      <DialogBody className="flex flex-col gap-4">
        {reading.isPending && (
          <PageState
            variant="loading"
            title="Diagnosing…"
            description="Reading the distribution, bucket policies and Block Public Access settings."
          />
        )}
        {reading.isError && (
          <InlineNotice variant="danger" title="Diagnosis failed">
            {messageOf(reading.error, 'Unknown error')}
          </InlineNotice>
        )}
        {diagnosis?.s3OriginCount === 0 && (
          <PageState
            variant="empty"
            title="No S3 origins"
            description="This distribution has no S3 REST or website origins, so there is nothing for the site doctor to check."
          />
        )}
        {!!diagnosis?.s3OriginCount && (
          <Findings
            diagnosis={diagnosis}
            expanded={expanded}
            onExpand={setExpanded}
            applying={applying}
            onApply={apply}
          />
        )}
      </DialogBody>
      <FramedDialogFooter>
        <Button variant="outline" disabled={!!applying} onClick={onClose}>
          Close
        </Button>
        <Button
          variant="outline"
          disabled={!!applying}
          loading={reading.isFetching}
          loadingText="Diagnosing…"
          onClick={() => {
            // Folds up the open fix, which also drops its tick. A fix that comes back unchanged
            // has the same fingerprint and would otherwise stay open and ticked across the new
            // run.
            setExpanded(undefined);
            // The outcome arrives through `reading`, so the promise is not waited for.
            void reading.refetch();
          }}
        >
          Run again
        </Button>
      </FramedDialogFooter>
    </WorkDialog>
  );
}

interface FindingsProps {
  diagnosis: SiteDiagnosis;
  expanded: string | undefined;
  /**
   * Called without a fingerprint, it folds up the open fix. There is one value for the whole list,
   * so opening a fix closes the one before.
   */
  onExpand: (fingerprint?: string) => void;
  /**
   * An id instead of a flag: any value disables all the fix buttons, but only the panel of that
   * fix shows progress.
   */
  applying: string | undefined;
  onApply: ReturnType<typeof useSiteDoctor>['apply'];
}

/**
 * Lower numbers come first. A severity without an entry would make the comparison NaN and the
 * order meaningless.
 */
const severityOrder = { error: 0, warning: 1, info: 2, ok: 3 };

function Findings({ diagnosis, expanded, onExpand, applying, onApply }: FindingsProps) {
  const { findings, fixes } = diagnosis;
  // Sorts a copy, because the findings belong to the answer that was read. Findings of equal
  // severity keep their order: ok, error, warning becomes error, warning, ok.
  const sorted = findings.toSorted(
    (one, other) => severityOrder[one.severity] - severityOrder[other.severity],
  );
  // Suggestions do not count as needing attention, so a list with nothing but those and OKs says
  // that no problems were found.
  const count = findings.filter(({ severity }) => severity === 'error' || severity === 'warning').length;
  return (
    <>
      <p role="status" className="font-medium">
        {count ? `${count} item${count === 1 ? '' : 's'} need attention.` : 'No problems found.'}
      </p>
      <ul aria-label="Site doctor findings" className="divide-y divide-line rounded-md border border-line">
        {sorted.map((finding) => {
          // Undefined when the finding names no fix, and the row then has no button. Findings that
          // name the same fix unfold and fold together, as they share its fingerprint.
          const fix = fixes.find(({ id }) => id === finding.fixId);
          const isExpanded = !!fix && fix.fingerprint === expanded;
          return (
            <FindingRow
              key={finding.id}
              finding={finding}
              action={
                fix && (
                  <Button
                    variant={isExpanded ? 'secondary' : 'outline'}
                    size="sm"
                    aria-expanded={isExpanded}
                    disabled={!!applying}
                    onClick={() => onExpand(isExpanded ? undefined : fix.fingerprint)}
                  >
                    {isExpanded ? 'Hide fix' : 'Review fix'}
                  </Button>
                )
              }
            >
              {isExpanded && (
                <SiteDoctorFixReview
                  fix={fix}
                  applying={applying === fix.id}
                  onApply={() => onApply({ diagnosis, fix })}
                />
              )}
            </FindingRow>
          );
        })}
      </ul>
    </>
  );
}
