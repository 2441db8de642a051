import { useState } from 'react';
import { useStore } from 'zustand';
import { savedAccountsStore } from '../../connections/index.ts';
import { messageOf } from '../../messageOf.ts';
import { useChange, useSingleFlight } from '../../requests/index.ts';
import {
  Alert,
  Button,
  ChoiceField,
  DialogBody,
  FramedDialogFooter,
  Section,
  TextField,
  useToast,
} from '../../ui/index.ts';
import { BucketProblems } from '../BucketProblems.tsx';
import { NewsArea } from '../NewsArea.tsx';
import { OptionCard } from '../OptionCard.tsx';
import { PlaceFields } from '../PlaceFields.tsx';
import { prefixHint, typedPrefix } from '../place.ts';
import { useCheck } from '../useCheck.ts';
import { ComparisonFields } from './ComparisonFields.tsx';
import { MirrorFields } from './MirrorFields.tsx';
import { NumberField } from './NumberField.tsx';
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

const modes = { update: 'Update only', mirror: 'Exact mirror' };

/** Asks what is to be kept alike, shows what a run would do, and saves it. */
export function RelationshipForm({ form, kept, onChange, onSaved }: Props) {
  const { push } = useToast();
  const accounts = useStore(savedAccountsStore, (state) => state.accounts);
  const input = inputOf(form, accounts);
  const { checked, error, isChecking, run } = useCheck({
    key: 'crossProfileSyncPreview',
    input,
    request: (input) => api.crossProfileSyncPreview(input),
    reason: 'Unknown error',
  });
  const plan = checked?.answer.plan;
  const canSave = plan?.canApply === true;

  /** Why it was not saved. */
  const [refusal, setRefusal] = useState('');
  const save = useChange({
    request: api.crossProfileSyncSaveProfile,
    reason: 'Unknown error',
    touches: () => [relationshipsKey],
  });
  const { run: saveChecked, isPending: isSaving } = useSingleFlight(async () => {
    setRefusal('');
    try {
      await save(checked!.input);
    } catch (error) {
      setRefusal(messageOf(error, 'Unknown error'));
      return;
    }
    push({
      variant: 'success',
      title: 'Sync relationship saved',
      message: form.isScheduled
        ? 'The schedule runs while Corvane is open.'
        : 'Run it manually whenever you need reconciliation.',
    });
    onSaved();
  });
  const canPreview = input !== undefined && !isChecking && !isSaving;
  const preview = () => {
    setRefusal('');
    run();
  };

  const { source, destination, mode } = form;
  return (
    <form
      className="flex min-h-0 flex-1 flex-col"
      data-unsaved={form !== kept || undefined}
      onSubmit={(event) => {
        event.preventDefault();
        if (canSave) void saveChecked();
        else if (canPreview) preview();
      }}
    >
      <DialogBody className="flex flex-col gap-4 pt-2">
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
            value={source}
            onChange={(changes) => onChange({ source: { ...source, ...changes } })}
          >
            <TextField
              label="Prefix"
              aria-label="Sync source prefix"
              placeholder="Optional source prefix"
              hint={prefixHint}
              value={source.prefix}
              onChange={(prefix) =>
                onChange({ source: { ...source, prefix: typedPrefix(prefix, kept.source.prefix) } })
              }
            />
          </PlaceFields>
          <PlaceFields
            title="Destination"
            name="Sync destination"
            bucketPlaceholder="Destination bucket"
            value={destination}
            onChange={(changes) => onChange({ destination: { ...destination, ...changes } })}
          >
            <TextField
              label="Prefix"
              aria-label="Sync destination prefix"
              placeholder="Optional destination prefix"
              hint={prefixHint}
              value={destination.prefix}
              onChange={(prefix) =>
                onChange({
                  destination: { ...destination, prefix: typedPrefix(prefix, kept.destination.prefix) },
                })
              }
            />
          </PlaceFields>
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
        <NewsArea news={refusal || error || plan}>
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
          {refusal && (
            <Alert variant="destructive" title="Relationship not saved" className="mt-3">
              {refusal}
            </Alert>
          )}
        </NewsArea>
      </DialogBody>
      <FramedDialogFooter>
        <Button
          variant={canSave ? 'outline' : 'default'}
          disabled={!canPreview}
          loading={isChecking}
          loadingText="Comparing…"
          // Enter does what comes next.
          type={canSave ? 'button' : 'submit'}
          onClick={canSave ? preview : undefined}
        >
          Preview reconciliation
        </Button>
        <Button
          type={canSave ? 'submit' : 'button'}
          variant={canSave ? 'default' : 'outline'}
          disabled={!canSave}
          loading={isSaving}
          loadingText="Saving…"
        >
          {form.id === undefined ? 'Save relationship' : 'Update relationship'}
        </Button>
      </FramedDialogFooter>
    </form>
  );
}
