/*
 * Draws the form for a bulk change and takes it from editing through review to confirmation. The
 * draft belongs to the parent, and an edit hands it back as not submitted, which withdraws the
 * review. On each render the form is read into a change, its faults or a gap, and the inspected
 * objects may add an obstacle of their own. Confirming reads the form once more and passes the
 * change on together with the inspection.
 */
import type { GovernedObject } from '@corvane/bridge/bucket-settings/governance.ts';
import type { FormEvent, MouseEvent } from 'react';
import { flushSync } from 'react-dom';
import { CapabilityTabTrigger } from '../../connections/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import {
  Button,
  DialogBody,
  FramedDialogFooter,
  InlineNotice,
  Tabs,
  TabsContent,
  TabsList,
} from '../../ui/index.ts';
import type { ObjectListItem } from '../../window/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { FinalReview } from './FinalReview.tsx';
import { type GovernanceForm, readForm } from './governanceForm.ts';
import { InspectionNotices } from './InspectionNotices.tsx';
import { InspectionState } from './InspectionState.tsx';
import { LegalHoldPanel } from './LegalHoldPanel.tsx';
import { MetadataPanel } from './MetadataPanel.tsx';
import { RetentionPanel } from './RetentionPanel.tsx';
import { UnfitObjects } from './UnfitObjects.tsx';
import { failureTitle, type useGovernanceRun } from './useGovernanceRun.ts';
import type { useInspection } from './useInspection.ts';

/** What the user has filled in, and whether he has asked for its review since. */
interface Draft {
  form: GovernanceForm;
  /**
   * Also decides whether the panels show their faults, so nobody is told of errors while still
   * typing.
   */
  isSubmitted: boolean;
}

interface Props {
  inspection: ReturnType<typeof useInspection>;
  items: readonly ObjectListItem[];
  draft: Draft;
  onDraft: (draft: Draft) => void;
  /**
   * The outcome is left out: the dialog keeps it, and shows this editor only while there is none.
   */
  run: Pick<ReturnType<typeof useGovernanceRun>, 'apply' | 'isPending' | 'refusal' | 'clearRefusal'>;
  onCancel: () => void;
}

/**
 * The keys must be the values of `form.tab` and of the tab triggers, or a tab would open without
 * its panel.
 */
const panels = { metadata: MetadataPanel, 'legal-hold': LegalHoldPanel, retention: RetentionPanel };

/** The form for a change, with its review, and the dialog's buttons. */
export function GovernanceEditor({ inspection, items, draft, onDraft, run, onCancel }: Props) {
  const { form, isSubmitted } = draft;
  const { isPending, refusal } = run;
  const isReadOnly = useReadOnlyProfileGuard();
  // From here on `undefined` means that there is nothing to work on, whether the inspection is
  // still running or has failed.
  const inspected = inspection.isSuccess ? inspection.data : undefined;
  const isRewrite = form.tab === 'metadata';
  const { change, faults = {}, gap } = readForm(form);
  // Without an inspection, nothing that is filled in helps.
  const obstacle =
    (inspected && obstacleTo(isRewrite, inspected.objects)) ?? (inspection.isError ? undefined : gap);
  // Faults are not asked about here, so that the user can submit a faulty form and be shown what
  // is wrong. `inspected` needs its own check, since there may be no obstacle to name while the
  // inspection runs.
  const canReview = !isReadOnly && !obstacle && inspected !== undefined;
  // Derived on each render and not stored, so the review vanishes when one of its conditions fails
  // and returns when all hold again, as after a new inspection.
  const isReviewed = isSubmitted && canReview && change !== undefined;
  // Builds on the `form` of this render, so of two calls before the next render only the second
  // would last. A panel should pass fields that change together in one call.
  const edit = (part: Partial<GovernanceForm>) => {
    // A refusal was the answer to the change as it was sent, and would no longer fit the edited
    // form.
    run.clearRefusal();
    onDraft({ form: { ...form, ...part }, isSubmitted: false });
  };

  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    if (!canReview) return;
    const { currentTarget } = event;
    // The faults must be in the document before the next line searches for them. A plain state
    // update would be drawn only after this handler, and no field would be found.
    flushSync(() => onDraft({ form, isSubmitted: true }));
    // Goes to the first faulty field. Without faults nothing matches, and the final review keeps
    // the focus that it took when it was drawn.
    currentTarget.querySelector<HTMLElement>('[aria-invalid=true]')?.focus();
  };
  // `detail` counts the clicks in a row: 1 for a single click, 2 for the second of a double click,
  // and 0 for a press by keyboard, which therefore passes.
  const confirm = ({ detail }: MouseEvent) => {
    // The second click of a double click was meant for the button that was here before.
    if (detail > 1 || !inspected) return;
    // The date may have passed meanwhile.
    const { change } = readForm(form);
    // If the form no longer gives a change, the parent gets a copy of the draft. React skips an
    // update with the same object, but a new one makes it render again, so the review gives way to
    // the faults.
    if (change) void run.apply(change, inspected);
    else onDraft({ ...draft });
  };

  // While a run is pending the fields are `inert`, so the form cannot drift from what was sent.
  // The two footer buttons have separate keys, so React builds a new one instead of reusing the
  // element, which would carry the focus from reviewing to confirming.
  return (
    <form className="contents" onSubmit={submit}>
      <DialogBody>
        <div inert={isPending} className="flex flex-col gap-4">
          {isReadOnly && <ReadOnlyReason what="bulk editing" />}
          <Tabs
            className="contents"
            value={form.tab}
            onValueChange={(tab) => edit({ tab: tab as GovernanceForm['tab'] })}
          >
            <div className="flex flex-wrap items-center justify-between gap-2">
              <TabsList>
                <CapabilityTabTrigger value="metadata">Metadata</CapabilityTabTrigger>
                <CapabilityTabTrigger value="legal-hold" capability="objectLock">
                  Legal hold
                </CapabilityTabTrigger>
                <CapabilityTabTrigger value="retention" capability="objectLock">
                  Retention
                </CapabilityTabTrigger>
              </TabsList>
              <InspectionState inspection={inspection} />
            </div>
            <InspectionNotices inspection={inspection} />
            {Object.entries(panels).map(([tab, Panel]) => (
              <TabsContent key={tab} value={tab} className="mt-0 grid gap-4">
                <Panel form={form} faults={isSubmitted ? faults : {}} onChange={edit} />
              </TabsContent>
            ))}
          </Tabs>
          {inspected && <UnfitObjects inspected={inspected} isRewrite={isRewrite} />}
          {isReviewed && <FinalReview change={change} objects={inspected.objects} items={items} />}
        </div>
      </DialogBody>
      {refusal && (
        <div className="shrink-0 px-5 pb-4">
          <InlineNotice variant="danger" title={failureTitle}>
            {refusal}
          </InlineNotice>
        </div>
      )}
      <FramedDialogFooter className="items-center">
        {obstacle && <p className="mr-auto min-w-0 flex-1 text-muted text-xs">{obstacle}</p>}
        <Button variant="outline" disabled={isPending} onClick={onCancel}>
          Cancel
        </Button>
        {isReviewed ? (
          <Button
            key="confirm"
            variant={change.kind === 'retention' && change.mode === 'COMPLIANCE' ? 'destructive' : 'default'}
            loading={isPending}
            loadingText="Applying…"
            onClick={confirm}
          >
            Confirm bulk change
          </Button>
        ) : (
          <Button key="review" type="submit" disabled={!canReview || isPending}>
            Review changes
          </Button>
        )}
      </FramedDialogFooter>
    </form>
  );
}

/** Why these objects cannot be changed together. */
function obstacleTo(isRewrite: boolean, objects: readonly GovernedObject[]): string | undefined {
  // Must come first: `every` is true for an empty list, so a lock tab would blame missing
  // versions, and the metadata tab would find no obstacle at all.
  if (!objects.length) return 'No object could be inspected.';
  // Object Lock brings versions with it. A server that knows neither may take a lock for the object's new content.
  if (!isRewrite && objects.every(({ versionId }) => !versionId))
    return 'This bucket has no versions, and so no Object Lock.';
  // One object that cannot be rewritten holds up the whole selection. On the lock tabs the count
  // stays 0, which gives `undefined`.
  const tooLarge = objects.filter((object) => isRewrite && !object.eligibleForMetadataRewrite).length;
  return tooLarge ? `Leave ${pluralizeCount(tooLarge, 'object')} out of the selection first.` : undefined;
}
