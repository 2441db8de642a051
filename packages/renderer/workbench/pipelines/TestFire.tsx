/*
 * Takes a function and an object key, sends the function an event about that key, and shows what
 * comes back. The two values belong to the parent, which gets a whole new event at each change;
 * the outcome comes from useTestFire. An outcome has either a problem, when the call did not go
 * through, or logs, when Lambda answered, and each has its own display.
 */
import type { TestFireResult } from '@corvane/bridge/lambda/pipelines.ts';
import { Zap } from 'lucide-react';
import { useId } from 'react';
import { explainFailure } from '../../failures/index.ts';
import { dataOf } from '../../requests/index.ts';
import {
  Button,
  Field,
  InlineNotice,
  runOnCommandEnter,
  SuggestingInput,
  TextField,
} from '../../ui/index.ts';
import { functionNameOf, usePipelines } from './usePipelines.ts';
import { useTestFire } from './useTestFire.ts';

export interface TestEvent {
  functionName: string;
  key: string;
}

interface Props {
  bucketName: string;
  region: string;
  event: TestEvent;
  onChange: (event: TestEvent) => void;
}

/** Sends a function a made-up event of a new object, and shows how it answers. */
export function TestFire({ bucketName, region, event, onChange }: Props) {
  const { functionName, key } = event;
  // Without data, as before the graph is read, there are simply no suggestions, and a name can
  // still be typed.
  const nodes = dataOf(usePipelines(bucketName))?.graph.nodes ?? [];
  const functions = nodes.filter(({ kind }) => kind === 'lambda').map(({ id }) => functionNameOf(id));
  const { outcome, fire, isFiring } = useTestFire();
  // Spaces alone do not count as filled in.
  const canFire = functionName.trim() !== '' && key.trim() !== '';
  // The button and the keyboard shortcut share this. The shortcut does not pass through the
  // button, so its disabled state cannot hold it back and the condition is checked again here. The
  // name is trimmed, but the key is sent as typed, since spaces are part of an S3 key: " a.jpg"
  // and "a.jpg" are two objects.
  const start = () => {
    if (canFire) void fire({ region, bucket: bucketName, key, functionName: functionName.trim() });
  };
  return (
    <div className="grid gap-4" onKeyDownCapture={runOnCommandEnter(start)}>
      <div className="grid @2xl:grid-cols-[1fr_1fr_auto] items-start gap-4">
        <Field label="Function name or ARN">
          {(attributes) => (
            <SuggestingInput
              {...attributes}
              value={functionName}
              suggestions={functions}
              onValueChange={(next) => onChange({ ...event, functionName: next })}
            />
          )}
        </Field>
        <TextField
          label="Object key"
          placeholder="uploads/photo.jpg"
          hint="The event names it. The function may look for it."
          value={key}
          onChange={(next) => onChange({ ...event, key: next })}
        />
        <Button className="@2xl:mt-6.5 w-fit" disabled={!canFire} loading={isFiring} onClick={start}>
          <Zap aria-hidden />
          Send event
        </Button>
      </div>
      {outcome && 'problem' in outcome && (
        <InlineNotice variant="danger" title="The function was not called">
          {explainFailure(outcome.problem, undefined, 'lambda:InvokeFunction')}
        </InlineNotice>
      )}
      {outcome && 'logs' in outcome && <Answer {...outcome} />}
    </div>
  );
}

/**
 * A failure here means that Lambda was reached and reported an error of the function, so the
 * answer and the log are shown in both cases.
 */
function Answer({ success, statusCode, functionError, payload, logs }: TestFireResult) {
  return (
    <div className="grid gap-4">
      <InlineNotice
        variant={success ? 'success' : 'danger'}
        title={success ? 'The function has run' : 'The function has failed'}
      >
        {success ? `Lambda answered with ${statusCode}.` : `Lambda calls this error ${functionError}.`}
      </InlineNotice>
      <Output label="Answer" text={payload} />
      <Output label="End of its log" text={logs} />
    </div>
  );
}

function Output({ label, text }: { label: string; text: string }) {
  // The hook has to stand before the early return, because React needs the same hooks at each
  // render, and the text may be blank in one and filled in the next.
  const id = useId();
  // A function that logs nothing gets no heading over an empty box.
  if (!text.trim()) return null;
  return (
    <section aria-labelledby={id} className="min-w-0">
      <h3 id={id} className="mb-1.5 font-medium">
        {label}
      </h3>
      <pre
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
        tabIndex={0}
        className="wrap-anywhere max-h-60 select-text overflow-auto whitespace-pre-wrap rounded-md border border-line bg-surface p-3 font-mono text-code"
      >
        {text}
      </pre>
    </section>
  );
}
