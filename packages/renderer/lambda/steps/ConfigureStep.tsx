/*
 * Draws the step of the builder that names a function and sets its runtime, memory, timeout,
 * switches, description and advanced settings. It keeps no state of its own: values come in
 * through form, and each control hands change an object with just the field it edits, so the owner
 * of the form has to merge it and render again before the control shows the new value. Two local
 * components wrap a slider and a switch, and turn their callbacks into one plain value for the
 * step.
 */
import { isNodeRuntime, LAMBDA_RUNTIMES } from '@corvane/bridge/lambda/runtimes.ts';
import type { ReactNode } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import {
  Badge,
  Field,
  Label,
  RadioGroup,
  RadioGroupOption,
  Slider,
  Switch,
  Textarea,
  TextField,
} from '../../ui/index.ts';
import type { FormProps } from '../form/formProps.ts';
import { AdvancedSettingsPanel } from '../panels/AdvancedSettingsPanel.tsx';

interface Props extends FormProps {
  /** Why the user could not go on. */
  validationError: string | undefined;
}

/** What the function is called and what it runs on. */
export function ConfigureStep({ form, change, validationError }: Props) {
  // An error takes the place of the hint, so the naming rules are in sight only while there is no
  // validationError. Memory runs from 128 in steps of 64, and (10,240 - 128) / 64 = 158 is a whole
  // number, so the maximum is itself a step. Timeout is held in seconds, and its 900 is the "15
  // min" at the right end.
  return (
    <div className="grid gap-5">
      <TextField
        label="Function Name"
        required
        className="font-mono"
        placeholder="my-s3-handler"
        fault={validationError}
        hint={
          validationError ? undefined : 'Letters, numbers, hyphens, and underscores only. Max 64 characters.'
        }
        value={form.functionName}
        onChange={(functionName) => change({ functionName })}
      />
      <section className="grid gap-2">
        <h3 className="font-medium text-sm">Runtime</h3>
        <RadioGroup
          aria-label="Runtime"
          className="@2xl:grid-cols-3 grid-cols-2"
          value={form.runtime}
          onValueChange={(runtime) => change({ runtime })}
        >
          {LAMBDA_RUNTIMES.map(({ runtime, label, description }) => (
            <RadioGroupOption
              key={runtime}
              card
              value={runtime}
              title={label}
              description={description}
              icon={<Badge variant="secondary">{isNodeRuntime(runtime) ? 'JS' : 'PY'}</Badge>}
            />
          ))}
        </RadioGroup>
      </section>
      <section
        aria-label="Resources"
        className="grid @2xl:grid-cols-2 gap-x-8 gap-y-4 rounded-md border border-line p-4"
      >
        <SizeField
          label="Memory"
          shown={`${formatCount(form.memorySize)} MB`}
          bounds={['128 MB', '10,240 MB']}
          min={128}
          max={10_240}
          step={64}
          value={form.memorySize}
          onChange={(memorySize) => change({ memorySize })}
        />
        <SizeField
          label="Timeout"
          shown={`${form.timeout}s`}
          bounds={['1s', '15 min']}
          min={1}
          max={900}
          step={1}
          value={form.timeout}
          onChange={(timeout) => change({ timeout })}
        />
      </section>
      <div className="grid gap-3">
        <SwitchCard
          title="AWS Lambda Powertools"
          name="Enable Powertools"
          isOn={form.enablePowertools}
          onChange={(enablePowertools) => change({ enablePowertools })}
        >
          Structured logging, distributed tracing, and custom metrics
        </SwitchCard>
        <SwitchCard
          title="AWS X-Ray active tracing"
          name="Enable X-Ray tracing"
          isOn={form.enableXray}
          onChange={(enableXray) => change({ enableXray })}
        >
          Sets the function to Active tracing and grants AWSXRayDaemonWriteAccess. X-Ray traces are billed
          separately.
        </SwitchCard>
      </div>
      <Field label="Description (optional)">
        {(attributes) => (
          <Textarea
            {...attributes}
            rows={2}
            className="resize-none"
            placeholder="Handles S3 events for image processing..."
            value={form.description}
            onChange={({ target }) => change({ description: target.value })}
          />
        )}
      </Field>
      <AdvancedSettingsPanel form={form} change={change} />
    </div>
  );
}

interface SizeFieldProps {
  label: string;
  /** The value as people write it, and its bounds. */
  shown: string;
  /**
   * Plain text for both ends of the slider. Nothing derives it from min and max, so when one of
   * those numbers changes, this has to change with it.
   */
  bounds: [least: string, most: string];
  min: number;
  max: number;
  step: number;
  value: number;
  /**
   * Gets the bare number, not the list that the slider reports.
   */
  onChange: (value: number) => void;
}

/**
 * Whatever is not taken out by name here lands in range and goes on to the slider, which is how
 * min, max and step get there. A new field in the props has to be taken out too, or the slider
 * receives it.
 */
function SizeField({ label, shown, bounds, value, onChange, ...range }: SizeFieldProps) {
  // The slider works with a list of values, here with one entry. A memory of 256 goes in as [256],
  // and one step up comes back as [320], so next is 320. The non-null assertion relies on that
  // single entry.
  return (
    <div className="grid gap-1.5">
      <div className="flex items-baseline justify-between font-medium text-sm">
        {label}
        <span className="tabular-nums">{shown}</span>
      </div>
      <Slider aria-label={label} value={[value]} onValueChange={([next]) => onChange(next!)} {...range} />
      <div className="flex justify-between text-muted text-xs tabular-nums">
        <span>{bounds[0]}</span>
        <span>{bounds[1]}</span>
      </div>
    </div>
  );
}

interface SwitchCardProps {
  title: string;
  /** The accessible name of its switch. */
  name: string;
  /**
   * The owner's value decides what is shown. The card does not remember a toggle by itself.
   */
  isOn: boolean;
  onChange: (isOn: boolean) => void;
  children: ReactNode;
}

function SwitchCard({ title, name, isOn, onChange, children }: SwitchCardProps) {
  // The whole card is the label, with the switch inside it. The aria-label on the switch takes
  // precedence over the wrapped text, so its accessible name stays short and does not change when
  // the badge appears. The accent border follows the data-state attribute within the card, not
  // isOn directly.
  return (
    <Label className="items-start justify-between gap-3 rounded-md border border-line-strong p-3 font-normal transition-colors hover:border-muted has-data-[state=checked]:border-accent">
      <span className="grid gap-0.5">
        <span className="flex items-center gap-2 font-medium">
          {title}
          {isOn && <Badge variant="secondary">Enabled</Badge>}
        </span>
        <span className="text-muted text-xs">{children}</span>
      </span>
      <Switch aria-label={name} checked={isOn} onCheckedChange={onChange} />
    </Label>
  );
}
