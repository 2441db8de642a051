/*
 * Shows the less common settings of the form in a section that folds, and passes every edit on
 * through `change`. The values live in the form; the panel itself remembers only whether the
 * section is open and whether the failure ARN was wrong at the last render. That one check drives
 * both the unfolding and the message in `FailureFields`, so the two agree. `countCustomized` puts
 * a number into the description, which tells of changed settings while they are folded away.
 */
import type { Architecture } from '@corvane/bridge/lambda/deployParams.ts';
import { useState } from 'react';
import {
  Button,
  CollapsibleSection,
  Field,
  FieldHint,
  Label,
  ModeSwitch,
  Switch,
  Textarea,
  TextField,
} from '../../ui/index.ts';
import type { FormProps } from '../form/formProps.ts';
import type { LambdaBuilderForm } from '../form/lambdaBuilderForm.ts';
import { AmountField } from './AmountField.tsx';
import { EnvironmentRows } from './EnvironmentRows.tsx';

/**
 * The whole text has to match: a partition such as aws, aws-cn or aws-us-gov, then sqs or sns, a
 * region, an account of 12 digits and a name. arn:aws:sqs:us-east-1:123456789012:failed-events
 * passes. The name may not contain a colon, so an ARN with a further part after the topic's name
 * is turned down, as is one of another service.
 */
const FAILURE_DESTINATION_ARN = /^arn:aws[a-zA-Z-]*:(sqs|sns):[a-z\d-]+:\d{12}:[\w.-]+$/;

/** What few functions need: it is folded away until it is asked for, or something in it is wrong. */
export function AdvancedSettingsPanel({ form, change }: FormProps) {
  const { failureDestinationArn } = form;
  // The destination is optional, so an empty text is no fault. The field trims what is typed, and
  // spaces alone therefore count as empty too.
  const isInvalid = failureDestinationArn !== '' && !FAILURE_DESTINATION_ARN.test(failureDestinationArn);
  // A form that arrives with a wrong ARN starts unfolded, as its fault would be out of sight
  // otherwise.
  const [isOpen, setOpen] = useState(isInvalid);
  const [wasInvalid, setWasInvalid] = useState(isInvalid);
  // This sets state while rendering, which React answers by rendering again before it goes on to
  // the children. `wasInvalid` has to be updated in this same branch, or the condition would stay
  // true and the rendering would never settle.
  if (isInvalid !== wasInvalid) {
    setWasInvalid(isInvalid);
    // Only the turn from valid to invalid unfolds the section. The user may fold it again while
    // the fault remains, and mending the fault does not fold it.
    if (isInvalid) setOpen(true);
  }
  const customized = countCustomized(form);
  const summary = 'Architecture, environment, concurrency, retries, VPC, layers, versions';
  // Ephemeral storage is a number that is always there, so it uses `AmountField`, where an emptied
  // field counts as 512. Reserved concurrency is kept as text, because empty has a meaning of its
  // own, no limit, and differs from 0.
  return (
    <CollapsibleSection
      title="Advanced settings"
      description={customized > 0 ? `${summary} · ${customized} customized` : summary}
      open={isOpen}
      onOpenChange={setOpen}
    >
      <div className="grid gap-4 pl-5">
        <div className="grid @2xl:grid-cols-2 items-start gap-4">
          <div className="grid content-start justify-items-start gap-1.5">
            <Label>Architecture</Label>
            <ModeSwitch<Architecture>
              label="Architecture"
              modes={{ x86_64: 'x86_64', arm64: 'arm64' }}
              mode={form.architecture}
              onChange={(architecture) => change({ architecture })}
            />
            <FieldHint>
              arm64 (Graviton) costs about 20% less per GB-second. Dependencies are built for the selected
              architecture.
            </FieldHint>
          </div>
          <AmountField
            label="Ephemeral storage (/tmp)"
            min={512}
            max={10_240}
            step={256}
            hint="512 MB is free; up to 10,240 MB for large file processing."
            value={form.ephemeralStorageMb}
            ifEmpty={512}
            onChange={(ephemeralStorageMb) => change({ ephemeralStorageMb })}
          />
        </div>
        <EnvironmentRows form={form} change={change} />
        <TextField
          label="Reserved concurrency"
          type="number"
          min={0}
          placeholder="Unreserved"
          hint="Caps parallel runs so a burst of uploads can't overwhelm downstream systems. Leave empty for no limit."
          value={form.reservedConcurrency}
          onChange={(reservedConcurrency) => change({ reservedConcurrency })}
        />
        <FailureFields form={form} change={change} isInvalid={isInvalid} />
        <div className="grid @2xl:grid-cols-2 items-start gap-4">
          <TextField
            label="VPC subnet IDs"
            placeholder="subnet-0abc, subnet-0def"
            hint="Comma-separated. Only needed to reach private resources (RDS, internal APIs). S3 access then needs a gateway endpoint or NAT."
            value={form.vpcSubnetIds}
            onChange={(vpcSubnetIds) => change({ vpcSubnetIds })}
          />
          <TextField
            label="Security group IDs"
            placeholder="sg-0abc"
            value={form.vpcSecurityGroupIds}
            onChange={(vpcSecurityGroupIds) => change({ vpcSecurityGroupIds })}
          />
        </div>
        <Field
          label="Additional layers"
          hint="One versioned layer ARN per line (max 4; Powertools is added automatically when enabled)."
        >
          {(attributes) => (
            <Textarea
              {...attributes}
              rows={2}
              className="font-mono"
              placeholder="arn:aws:lambda:us-east-1:123456789012:layer:ffmpeg:3"
              value={form.extraLayers}
              onChange={({ target }) => change({ extraLayers: target.value })}
            />
          )}
        </Field>
        <div className="grid @2xl:grid-cols-2 items-start gap-4">
          <Label className="items-start gap-2.5 font-normal">
            <Switch
              aria-label="Publish a version"
              checked={form.publishVersion}
              onCheckedChange={(publishVersion) => change({ publishVersion })}
            />
            <span>
              <span className="font-medium">Publish a version</span>
              <span className="block text-muted text-xs">
                Freeze this deploy as an immutable version so you can roll back.
              </span>
            </span>
          </Label>
          <TextField
            label="Alias"
            placeholder="live"
            disabled={!form.publishVersion}
            hint="The trigger targets the alias (for example live), so rolling back is just moving the alias."
            value={form.aliasName}
            onChange={(text) => change({ aliasName: text.trim() })}
          />
        </div>
      </div>
    </CollapsibleSection>
  );
}

/** What happens to events on which the function fails. */
function FailureFields({ form, change, isInvalid }: FormProps & { isInvalid: boolean }) {
  // With the SQS trigger the retry and age fields are not rendered, and the hint of the
  // destination changes, since the ARN then serves the queue. Nothing here clears the values of
  // the hidden fields.
  const isQueued = form.triggerMode === 'sqs';
  return (
    <>
      <div className="grid justify-items-start gap-1.5 *:first:w-full">
        <TextField
          label="Failure destination (SQS or SNS ARN)"
          placeholder="Optional: arn:aws:sqs:us-east-1:123456789012:failed-events"
          fault={
            isInvalid
              ? 'Enter an SQS queue or SNS topic ARN, or leave this blank for no failure destination.'
              : undefined
          }
          hint={
            isQueued
              ? "With the SQS trigger, an SQS ARN here becomes the queue's dead-letter queue; otherwise one is created for you."
              : 'Events that still fail after retries are sent here instead of being dropped.'
          }
          value={form.failureDestinationArn}
          onChange={(text) => change({ failureDestinationArn: text.trim() })}
        />
        {isInvalid && (
          <Button variant="outline" size="sm" onClick={() => change({ failureDestinationArn: '' })}>
            Clear
          </Button>
        )}
      </div>
      {!isQueued && (
        <div className="grid @2xl:grid-cols-2 items-start gap-4">
          <TextField
            label="Retry attempts"
            type="number"
            min={0}
            max={2}
            placeholder="2"
            hint="Async retries after an error (0-2). Default 2."
            value={form.maxRetryAttempts}
            onChange={(maxRetryAttempts) => change({ maxRetryAttempts })}
          />
          <TextField
            label="Maximum event age (seconds)"
            type="number"
            min={60}
            max={21_600}
            placeholder="21600"
            hint="60-21,600. Older events are discarded or sent to the failure destination."
            value={form.maxEventAgeSeconds}
            onChange={(maxEventAgeSeconds) => change({ maxEventAgeSeconds })}
          />
        </div>
      )}
    </>
  );
}

/**
 * Counts the kinds of settings that differ from what a plain function has, not the single values.
 * Two environment variables count once, so arm64 with two variables and a retry text of '1' gives
 * 3. The 512 has to stay equal to the `ifEmpty` of the storage field, or an emptied field would
 * count as customized.
 */
function countCustomized(form: LambdaBuilderForm): number {
  // The failure destination, retries and event age are joined into one text, so together they
  // count once at most. Comparing text also lets a retry value of '0' count, which a test for
  // truth on a number would miss.
  return [
    form.architecture === 'arm64',
    form.environment.length > 0,
    form.ephemeralStorageMb !== 512,
    form.reservedConcurrency !== '',
    `${form.failureDestinationArn}${form.maxRetryAttempts}${form.maxEventAgeSeconds}` !== '',
    form.vpcSubnetIds !== '',
    form.extraLayers !== '',
    form.publishVersion,
  ].filter(Boolean).length;
}
