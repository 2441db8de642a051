/*
 * Reads the settings of a function and puts them in a form that can save changes. The outer
 * component deals with loading and failure, and mounts the inner form once there is data. There,
 * `useSettingsEdits` supplies the values, takes partial changes through `change` and saves through
 * `saving`. A function addressed by version or alias has its fields locked except for reserved
 * concurrency, and a read-only profile disables saving.
 */
import { ReadFailure } from '../../bucket-settings/index.ts';
import { useRead } from '../../requests/index.ts';
import { Button, InlineNotice, PageState, TextField } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { EnvironmentRows } from '../panels/EnvironmentRows.tsx';
import { OtherTriggers } from './OtherTriggers.tsx';
import { functionKey } from './useFunctionDetails.ts';
import { useSettingsEdits } from './useSettingsEdits.ts';

/** Shows the settings of a function at AWS, and changes those that the user edits. */
export function FunctionSettingsForm({ functionArn }: { functionArn: string }) {
  // The key extends that of the function, as the reading in OtherTriggers does with 'triggers', so
  // the two results stay apart. With a `staleTime` of 0 an earlier result counts as outdated at
  // once.
  const reading = useRead({
    key: [...functionKey(functionArn), 'settings'],
    request: () =>
      api.lambdaBuilderGetFunctionSettings({
        functionName: functionArn,
        region: functionPlaceOf(functionArn).region,
      }),
    reason: 'Could not load settings',
    staleTime: 0,
  });
  // These returns must stay in front of Form, which uses `reading.data.settings` without a check.
  if (reading.isPending) return <PageState variant="loading" title="Loading settings…" />;
  if (reading.isLoadingError)
    return <ReadFailure what="the settings" permission="lambda:GetFunction" reading={reading} />;
  return (
    <div className="grid gap-4">
      <Form functionArn={functionArn} reading={reading} />
      <OtherTriggers functionArn={functionArn} />
    </div>
  );
}

/**
 * Takes the type of `reading` from the second parameter of the hook, so a change there reaches
 * this form without a second declaration.
 */
interface FormProps {
  functionArn: string;
  reading: Parameters<typeof useSettingsEdits>[1];
}

function Form({ functionArn, reading }: FormProps) {
  const found = reading.data.settings;
  const isReadOnly = useReadOnlyProfileGuard();
  const { qualifier } = functionPlaceOf(functionArn);
  const { values, change, isEdited, saving } = useSettingsEdits(functionArn, reading);
  // An undefined `reservedConcurrency` means that it could not be read, which shows as "Unknown"
  // with a hint. Without a number but readable, it shows as "Unreserved". The two must not be
  // merged, or a failed reading would look like a setting.
  const { environmentProblem, reservedConcurrency } = found;
  // A version never changes, and an alias leads to one.
  const isFixed = qualifier !== undefined;
  // Builds a field for one entry of `values`, whose name also becomes the key of the change:
  // typing 256 under Memory calls `change({ memorySize: '256' })`. The value stays text while it
  // is edited. Reserved concurrency has its own field below because it is not locked by `isFixed`.
  const numberField = (label: string, name: keyof typeof values & string, min: number, max?: number) => (
    <TextField
      label={label}
      type="number"
      min={min}
      max={max}
      readOnly={isFixed}
      value={values[name] as string}
      onChange={(value) => change({ [name]: value })}
    />
  );
  // With `noValidate` the browser does not hold back a submit for a number outside `min` and
  // `max`. If the environment could not be read, a notice replaces the rows, so nobody edits
  // variables that are not known. The disabled fieldset locks the controls inside it. In the last
  // line, missing facts are filtered out before joining: two layers and no VPC end in "2 layer(s)"
  // without a trailing dot.
  return (
    <form
      noValidate
      aria-label="Function settings"
      data-unsaved={isEdited || undefined}
      className="grid gap-4"
      onSubmit={(event) => {
        // Stops the browser from submitting the form itself, which would load a new page. The
        // promise is not awaited; progress and failure show through `saving.isPending` and
        // `saving.problem`.
        event.preventDefault();
        void saving.run();
      }}
    >
      {isFixed && (
        <InlineNotice>
          The trigger runs "{qualifier}" of this function. Only its reserved concurrency can be changed here.
        </InlineNotice>
      )}
      <div className="grid grid-cols-2 items-start gap-4">
        {numberField('Memory (MB)', 'memorySize', 128, 10_240)}
        {numberField('Timeout (s)', 'timeout', 1, 900)}
        {numberField('/tmp storage (MB)', 'ephemeralStorageMb', 512, 10_240)}
        <TextField
          label="Reserved concurrency"
          type="number"
          min={0}
          placeholder={reservedConcurrency === undefined ? 'Unknown' : 'Unreserved'}
          hint={
            reservedConcurrency === undefined
              ? 'It could not be read. It stays as it is unless you enter a number.'
              : undefined
          }
          value={values.reservedConcurrency}
          onChange={(next) => change({ reservedConcurrency: next })}
        />
      </div>
      {environmentProblem !== undefined ? (
        <InlineNotice variant="warning" title="The environment variables could not be read">
          {environmentProblem} They stay as they are.
        </InlineNotice>
      ) : (
        <fieldset disabled={isFixed}>
          <EnvironmentRows form={values} change={change} hint="This function has no variables." />
        </fieldset>
      )}
      {saving.problem && <InlineNotice variant="danger">{saving.problem}</InlineNotice>}
      {isReadOnly && <ReadOnlyReason what="changing functions" />}
      <div className="flex items-center justify-between gap-4">
        <p className="wrap-anywhere select-text text-muted text-xs">
          {[found.runtime, found.architecture, `${found.layers.length} layer(s)`, found.vpc && 'in VPC']
            .filter(Boolean)
            .join(' · ')}{' '}
          · logs in <code>{found.logGroup}</code>
        </p>
        <Button
          type="submit"
          disabled={isReadOnly || !isEdited}
          loading={saving.isPending}
          loadingText="Saving…"
        >
          Save settings
        </Button>
      </div>
    </form>
  );
}
