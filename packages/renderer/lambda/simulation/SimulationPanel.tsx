/*
 * Lets the user build an S3 event, checks it while it is edited and runs the handler with it. The
 * parent holds the event's state and gets changes through onChange; just the running flag and the
 * last result live here. Changes of preset, key or event type go through choose, which writes a
 * new payload, while the text field and saved events set the payload directly. checkPayload turns
 * the text into the value that is run and into what the tiles and errors show.
 */
import type { SimulationResult } from '@corvane/bridge/lambda/simulation.ts';
import { Play } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import {
  Button,
  ChoiceField,
  Field,
  InlineNotice,
  Label,
  mergeClassNames,
  Switch,
  Textarea,
  TextField,
} from '../../ui/index.ts';
import { matchTriggerFilter, validateS3EventPayload } from '../events/payloadChecks.ts';
import type { PayloadPreset } from '../events/simulatedPayload.ts';
import { environmentOf } from '../form/environmentOf.ts';
import type { LambdaBuilderForm } from '../form/lambdaBuilderForm.ts';
import { SavedTestEvents } from './SavedTestEvents.tsx';
import { SimulationOutcome } from './SimulationOutcome.tsx';
import { payloadOf, type SimulationState } from './simulationState.ts';

interface Props {
  form: LambdaBuilderForm;
  /** The handler that is going to be deployed. */
  code: string;
  simulation: SimulationState;
  /**
   * Gets just the fields that change, so the receiver has to merge them into the state.
   */
  onChange: (changes: Partial<SimulationState>) => void;
}

/**
 * The order here is the order of the buttons. The type demands a label for each preset.
 */
const presets: Record<PayloadPreset, string> = {
  single: 'Single object',
  multiple: 'Multiple records',
  'encoded-key': 'Encoded Unicode key',
  'delete-marker': 'Delete marker',
  malformed: 'Malformed event',
};

/** Runs the handler on this computer, with an event that the user chooses and can edit. */
export function SimulationPanel({ form, code, simulation, onChange }: Props) {
  const { preset, key, eventType, payload, usesRealObject } = simulation;
  const { bucketName, region } = form;
  const [isRunning, setRunning] = useState(false);
  // It ends with the step, as the handler may be another one when the user comes back.
  const [result, setResult] = useState<SimulationResult>();
  // One check serves the tiles, the errors, the Run button and the run itself, so what is run is
  // what was checked. It is repeated only when the text or the form changes.
  const checked = useMemo(() => checkPayload(payload, form), [payload, form]);
  // The new choice is laid over the current ones before the payload is built: with a new key,
  // preset and event type stay. The payload is written anew, so edits made by hand are replaced.
  const choose = (choice: Partial<SimulationState>) =>
    onChange({ ...choice, payload: payloadOf(form, { preset, key, eventType, ...choice }) });

  // Started by a button that is disabled during a run, for an invalid payload and without code, so
  // none of these is checked again here.
  const run = async () => {
    setRunning(true);
    // Takes the old outcome off the screen, so that the next one is mounted afresh and scrolls
    // into view.
    setResult(undefined);
    // The time is capped at 30 seconds: a timeout of 10 gives 10,000 ms, one of 60 gives 30,000.
    // Values from environmentOf come last and replace BUCKET_NAME or REGION. The real object is
    // found by the key field, not by a key edited in the payload. A rejected call becomes a failed
    // result, so the lines after it still run and the button is freed.
    const answer = await api
      .lambdaBuilderSimulate({
        runtime: form.runtime,
        code,
        payload: checked.payload,
        timeoutMs: Math.min(form.timeout * 1000, 30_000),
        environment: { BUCKET_NAME: bucketName, REGION: region, ...environmentOf(form) },
        ...(usesRealObject && { realObject: { bucketName, key, region } }),
      })
      .catch(
        (error): SimulationResult => ({ success: false, logs: [], error: String(error), durationMs: 0 }),
      );
    setResult(answer);
    setRunning(false);
  };

  // The event choices are made into an object by name, so the current event type appears once even
  // if the form has it too.
  return (
    <div className="grid gap-5">
      <header>
        <h3 className="font-medium text-sm">Simulate an S3 payload</h3>
        <p className="text-muted text-xs">
          Build and edit the exact event your handler will receive before deploying.
        </p>
      </header>
      <div className="flex flex-wrap gap-2">
        {(Object.keys(presets) as PayloadPreset[]).map((each) => (
          <Button
            key={each}
            size="sm"
            variant={each === preset ? 'default' : 'outline'}
            aria-pressed={each === preset}
            onClick={() => choose({ preset: each })}
          >
            {presets[each]}
          </Button>
        ))}
      </div>
      <div className="grid @2xl:grid-cols-2 items-start gap-4">
        <ChoiceField
          label="Event"
          // What was tried last stays, also when the function has other events by now.
          choices={Object.fromEntries([...form.eventTypes, eventType].map((each) => [each, each]))}
          value={eventType}
          onChange={(next) => choose({ eventType: next })}
        />
        <TextField
          label="Object key"
          className="font-mono"
          value={key}
          onChange={(next) => choose({ key: next })}
        />
      </div>
      <dl className="grid grid-cols-3 gap-3">
        <Tile name="Schema" tone={checked.valid ? 'text-success' : 'text-danger'}>
          {checked.valid ? 'Valid S3 event' : 'Invalid payload'}
        </Tile>
        <Tile name="Records">{checked.recordCount}</Tile>
        <Tile name="Trigger filter" tone={checked.filter.matches ? '' : 'text-warning'}>
          {checked.filter.matchedRecords}/{checked.filter.totalRecords} record(s) match
        </Tile>
      </dl>
      {!checked.valid && (
        <InlineNotice variant="danger">
          {checked.errors.map((error) => (
            <div key={error}>{error}</div>
          ))}
        </InlineNotice>
      )}
      <Label className="items-start justify-between gap-3 rounded-md border border-line p-3 font-normal">
        <span className="min-w-0">
          <span className="wrap-anywhere font-medium">Use the real object from {bucketName}</span>
          <span className="block text-muted text-xs">
            GetObject and HeadObject return the actual object at the key above (up to 10 MB, read-only).
            Writes are recorded below, never sent to AWS.
          </span>
        </span>
        <Switch
          aria-label="Use the real object"
          checked={usesRealObject}
          onCheckedChange={(next) => onChange({ usesRealObject: next })}
        />
      </Label>
      <SavedTestEvents
        functionName={form.functionName}
        payload={payload}
        onLoad={(next) => onChange({ payload: next })}
      />
      <Field label="Payload JSON">
        {(attributes) => (
          <Textarea
            {...attributes}
            className="max-h-80 font-mono text-code"
            value={payload}
            onChange={({ target }) => onChange({ payload: target.value })}
          />
        )}
      </Field>
      <Button className="justify-self-start" disabled={isRunning || !checked.valid || !code} onClick={run}>
        <Play aria-hidden />
        {isRunning ? 'Running…' : 'Run handler locally'}
      </Button>
      {result && <SimulationOutcome result={result} />}
    </div>
  );
}

/**
 * Has to stand in a dl, as it draws a term and its description.
 */
function Tile({ name, tone = '', children }: { name: string; tone?: string; children: ReactNode }) {
  return (
    <div className="rounded-md border border-line px-3 py-2">
      <dt className="text-muted text-xs">{name}</dt>
      <dd className={mergeClassNames('font-medium text-sm', tone)}>{children}</dd>
    </div>
  );
}

/**
 * Never throws for bad text. Both ways out have the same members, so the panel can read the filter
 * and the counts without asking first whether the text was JSON.
 */
function checkPayload(text: string, { prefix, suffix }: LambdaBuilderForm) {
  try {
    const payload: unknown = JSON.parse(text);
    // Text that is JSON but no S3 event also gets here; then the validation, not the parser,
    // supplies the errors.
    return {
      payload,
      ...validateS3EventPayload(payload),
      filter: matchTriggerFilter(payload, { prefix, suffix }),
    };
  } catch (error) {
    // For text such as "{" this is the parser's own message, shown to the user as the single
    // error.
    const errors = [(error as Error).message];
    return {
      payload: undefined,
      valid: false,
      errors,
      recordCount: 0,
      filter: matchTriggerFilter(undefined, {}),
    };
  }
}
