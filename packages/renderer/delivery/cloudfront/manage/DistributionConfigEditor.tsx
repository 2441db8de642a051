/*
 * Lets somebody edit a distribution's whole configuration as JSON, with its past invalidations
 * beside it. The loaded configuration is shown until something is changed; from then on a draft
 * holds the text together with the ETag it started from. The text field and the specialist
 * controls both write through `edit`, so they work on one draft. Saving takes two presses, one to
 * review and one to confirm, and sends the draft with its own ETag, not the latest.
 */
import type { DistributionConfig } from '@corvane/bridge/delivery/distributions.ts';
import { parseWholeJson } from '@corvane/bridge/wholeJson.ts';
import { useState } from 'react';
import { messageOf } from '../../../answers/messageOf.ts';
import { ReadFailure } from '../../../bucket-settings/index.ts';
import { useKeptEdits } from '../../../hooks/useKeptEdits.ts';
import { JsonTextField, jsonFault } from '../../../json-text/index.ts';
import { dataOf, useChange, useRead, useSingleFlight } from '../../../requests/index.ts';
import {
  Button,
  DialogBody,
  FramedDialogFooter,
  InlineNotice,
  NoticeButton,
  PageState,
  useToast,
  WorkDialog,
} from '../../../ui/index.ts';
import { SpecialistControls } from '../specialists/SpecialistControls.tsx';
import { touchedByDistributions } from '../useDistributions.ts';
import { InvalidationHistory } from './InvalidationHistory.tsx';

interface Props {
  distributionId: string;
  onClose: () => void;
}

/** A changed text, and the state of the distribution that it began with. */
interface Draft {
  /**
   * Kept as typed, so it may be invalid JSON for a while; saving is blocked until `jsonFault`
   * finds nothing.
   */
  text: string;
  /**
   * Must stay the one that the text began with. If a draft begun at 'A' were sent with a later
   * 'B', it would silently undo the change that made 'B'.
   */
  eTag: string;
}

/** Edits the whole configuration of a distribution, and shows what was invalidated. */
export function DistributionConfigEditor({ distributionId: id, onClose }: Props) {
  const { push } = useToast();
  // A `staleTime` of 0 lets a reopened editor ask again, as an old ETag would only lead to a
  // refused update.
  const reading = useRead({
    key: ['cloudFront', 'distribution', id],
    request: () => api.getDistribution(id),
    reason: 'CloudFront returned no configuration',
    isGlobal: true,
    staleTime: 0,
  });
  // The key carries the id, so that one distribution's draft is not taken for another's.
  const [draft, setDraft] = useKeptEdits<Draft>(`CloudFront ${id}`);
  const [isReviewing, setIsReviewing] = useState(false);
  const update = useChange({
    request: (change: Parameters<typeof api.updateDistribution>[0]) => api.updateDistribution(change),
    touches: touchedByDistributions,
  });

  // Takes the draft as an argument, so that text and ETag belong together even if a new render
  // comes meanwhile.
  const { run: save, isPending: isSaving } = useSingleFlight(async ({ text, eTag }: Draft) => {
    try {
      await update({ id, config: parseWholeJson(text) as DistributionConfig, eTag });
      // Before the draft is dropped: without it the field would fall back to the configuration
      // from before the update. While this runs the ETags differ, which is why the notice about a
      // changed distribution waits for `isSaving` to end.
      await reading.refetch();
      setDraft(undefined);
      push({
        variant: 'success',
        title: 'Distribution update submitted',
        message: 'CloudFront is deploying the new configuration.',
      });
    } catch (error) {
      // The draft is left alone here, so nothing typed is lost and the update can be tried again.
      const message = messageOf(error, 'Unknown error');
      push({ variant: 'error', title: 'CloudFront update failed', message });
    }
    // After success and failure alike, so another attempt starts with a review again.
    setIsReviewing(false);
  });

  const current = dataOf(reading);
  const saved = current && JSON.stringify(current.distribution.DistributionConfig, null, 2);
  // The draft wins over what was loaded; the empty text stands in only until the first answer.
  const text = draft?.text ?? saved ?? '';
  // Once there is a draft its ETag is used, so further edits keep the first one even after a
  // refetch brings a newer configuration.
  const eTag = draft?.eTag ?? current?.eTag;
  const fault = jsonFault(text);
  const edit = (next: string) => {
    // A confirmation holds for the text that was reviewed, so any edit calls for a new one.
    setIsReviewing(false);
    // Typing back to the saved text removes the draft and with it the unsaved state. Without an
    // ETag no draft is begun, as it could not be saved.
    setDraft(next === saved || !eTag ? undefined : { text: next, eTag });
  };

  return (
    <WorkDialog
      open
      onOpenChange={() => !isSaving && onClose()}
      hideClose={isSaving}
      title="Distribution configuration"
      description="Edit the complete AWS configuration with optimistic ETag protection and inspect invalidation history."
      className="max-w-5xl"
    >
      <DialogBody className="flex flex-col gap-4">
        {reading.isPending && <PageState variant="loading" title="Loading configuration…" />}
        {reading.isLoadingError && <ReadFailure what="the configuration" reading={reading} />}
        {current && (
          <div className="grid gap-5 max-md:grid-rows-[20rem_auto] md:h-96 md:shrink-0 md:grid-cols-[1fr_16rem] md:grid-rows-[minmax(0,1fr)]">
            <div className="flex min-w-0 flex-col gap-3">
              <p className="wrap-anywhere select-text text-muted text-xs">
                <strong className="text-ink">{id}</strong> · ETag {eTag || '—'}
              </p>
              {draft && draft.eTag !== current.eTag && !isSaving && (
                <InlineNotice variant="warning" title="The distribution has changed since you began">
                  Your text cannot be saved over that. Copy what you need of it, then load the current
                  configuration.
                  <NoticeButton onClick={() => setDraft(undefined)}>Discard my changes</NoticeButton>
                </InlineNotice>
              )}
              <JsonTextField
                label="CloudFront distribution configuration JSON"
                what="configuration"
                placeholder="{}"
                fills
                text={text}
                onChange={isSaving ? undefined : edit}
                fault={fault}
                hint={
                  draft &&
                  !fault &&
                  'Unsaved configuration changes. CloudFront requires the complete document on update.'
                }
              />
            </div>
            <InvalidationHistory distributionId={id} />
          </div>
        )}
        {current && !fault && (
          <SpecialistControls
            distributionId={id}
            config={parseWholeJson(text) as DistributionConfig}
            disabled={isSaving}
            onConfigChange={(config) => edit(JSON.stringify(config, null, 2))}
          />
        )}
      </DialogBody>
      {isReviewing && (
        <InlineNotice
          variant="warning"
          title="Review complete configuration replacement"
          className="mx-5 mb-3 shrink-0"
        >
          Saving submits this entire document with ETag concurrency protection. CloudFront may take several
          minutes to deploy, and enabled paid features can affect AWS charges.
        </InlineNotice>
      )}
      <FramedDialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onClose}>
          Close
        </Button>
        <Button
          disabled={!draft || !!fault}
          loading={isSaving}
          loadingText="Submitting update…"
          onClick={() => (isReviewing && draft ? save(draft) : setIsReviewing(true))}
        >
          {isReviewing ? 'Confirm update' : 'Review changes'}
        </Button>
      </FramedDialogFooter>
    </WorkDialog>
  );
}
