/*
 * Leads from filled-in fields to a saved relationship by way of a comparison. The fields are
 * turned into an input, the input is previewed through the bridge, and saving is offered only once
 * the resulting plan can be applied. What gets saved is the input that was compared, so the plan
 * on screen and the stored relationship agree. The field values belong to the owner, which also
 * hears when a save has succeeded.
 */
import { useStore } from 'zustand';
import { savedAccountsStore } from '../../connections/index.ts';
import { useChange } from '../../requests/index.ts';
import { Alert, ChoiceField, NumberField, OptionCard, Section, TextField, useToast } from '../../ui/index.ts';
import { BucketProblems } from '../BucketProblems.tsx';
import { CheckedForm } from '../CheckedForm.tsx';
import { PlaceFields } from '../PlaceFields.tsx';
import { useCheck } from '../useCheck.ts';
import { ComparisonFields } from './ComparisonFields.tsx';
import { MirrorFields } from './MirrorFields.tsx';
import { PlanReport } from './PlanReport.tsx';
import { inputOf, type SyncForm } from './syncForm.ts';
import { relationshipsKey } from './useSyncs.ts';

interface Props {
  form: SyncForm;
  /** What it was when it was opened or saved. */
  kept: SyncForm;
  onChange: (changes: Partial<SyncForm>) => void;
  onSaved: () => void;
}

/**
 * The choices for the mode field. Going back to the update mode also clears the consent to
 * deletions, so choosing the mirror again later starts without it.
 */
const modes = { update: 'Update only', mirror: 'Exact mirror' };

/** Asks what is to be kept alike, shows what a run would do, and saves it. */
export function RelationshipForm({ form, kept, onChange, onSaved }: Props) {
  const { push } = useToast();
  const accounts = useStore(savedAccountsStore, (state) => state.accounts);
  // Worked out anew at each drawing from the fields and the saved accounts. Without a usable input
  // the preview gets no action to run.
  const input = inputOf(form, accounts);
  // The result carries both the answer and the input it was made for. The report and the save read
  // that input, not the current fields.
  const { checked, error, isChecking, run } = useCheck({
    key: 'crossProfileSyncPreview',
    input,
    request: (input) => api.crossProfileSyncPreview(input),
    reason: 'Unknown error',
  });
  // Undefined until a comparison has succeeded, which keeps the save action away as well.
  const plan = checked?.answer.plan;
  const save = useChange({
    request: api.crossProfileSyncSaveProfile,
    reason: 'Unknown error',
    // Names the list of relationships as affected by a save, under the same key the cards use for
    // their changes.
    touches: () => [relationshipsKey],
  });
  const saveChecked = async () => {
    // The input is certain to be there, since this function is handed on only when a plan exists
    // and can be applied. If the save fails, the error leaves this function here: no message of
    // success appears and the owner is not told, so the fields stay as they are.
    await save(checked!.input);
    push({
      variant: 'success',
      title: 'Sync relationship saved',
      message: form.isScheduled
        ? 'The schedule runs while Corvane is open.'
        : 'Run it manually whenever you need reconciliation.',
    });
    // Comes last because the owner answers by marking the form as saved and switching to the list.
    onSaved();
  };

  const { source, destination, mode } = form;
  // Whether the form counts as changed is again a question of identity with the kept one. The
  // mirror limits and the cadence are shown only where they apply, but hiding them does not clear
  // their values: switch a schedule of 45 minutes off and on again and 45 is still there.
  return (
    <CheckedForm
      isChanged={form !== kept}
      check={{
        label: 'Preview reconciliation',
        pendingLabel: 'Comparing…',
        isPending: isChecking,
        run: input && run,
      }}
      accept={{
        label: form.id === undefined ? 'Save relationship' : 'Update relationship',
        pendingLabel: 'Saving…',
        run: plan?.canApply ? saveChecked : undefined,
        failure: { title: 'Relationship not saved', message: 'Unknown error' },
      }}
      news={error || plan}
      outcome={
        <>
          {error && (
            <Alert variant="destructive" title="Comparison failed">
              {error.message}
            </Alert>
          )}
          {checked && plan && (
            <Section title="Reconciliation preview">
              <PlanReport plan={plan} deletePolicy={checked.input.deletePolicy} />
            </Section>
          )}
        </>
      }
    >
      {accounts.length === 0 && (
        <Alert variant="warning">Save profiles before creating a relationship.</Alert>
      )}
      <TextField
        label={form.id === undefined ? 'Relationship name' : 'Edit relationship'}
        maxLength={120}
        value={form.name}
        onChange={(name) => onChange({ name })}
      />
      <div className="grid gap-4 sm:grid-cols-2">
        <PlaceFields
          title="Authoritative source"
          name="Sync source"
          bucketPlaceholder="Source bucket"
          prefixField={{ placeholder: 'Optional source prefix' }}
          value={source}
          initial={kept.source}
          onChange={(source) => onChange({ source })}
        />
        <PlaceFields
          title="Destination"
          name="Sync destination"
          bucketPlaceholder="Destination bucket"
          prefixField={{ placeholder: 'Optional destination prefix' }}
          value={destination}
          initial={kept.destination}
          onChange={(destination) => onChange({ destination })}
        />
      </div>
      <BucketProblems accountIds={[source.accountId, destination.accountId]} />
      <ChoiceField
        label="Mode"
        name="Sync mode"
        choices={modes}
        value={mode}
        onChange={(mode) => onChange({ mode, ...(mode === 'update' && { approvesDeletions: false }) })}
      />
      {mode === 'mirror' && <MirrorFields form={form} onChange={onChange} />}
      <OptionCard
        label="Run on a schedule"
        name="Enable scheduled sync"
        detail="Schedules run while Corvane is open. A full comparison occurs before every mutation."
        checked={form.isScheduled}
        onChange={(isScheduled) => onChange({ isScheduled })}
      />
      {form.isScheduled && (
        <NumberField
          label="Cadence in minutes"
          min={15}
          max={10_080}
          value={form.scheduleMinutes}
          onChange={(scheduleMinutes) => onChange({ scheduleMinutes })}
        />
      )}
      <ComparisonFields form={form} onChange={onChange} />
    </CheckedForm>
  );
}
