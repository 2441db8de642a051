/*
 * Shows and edits what the function may do in AWS. The choices come from the form, while the
 * detected actions, the effective access, the policy and the recursion risk come from the review.
 * Until there is a review, those parts are left out and the fields can still be edited. Extra
 * actions are checked here during rendering, without waiting for the review.
 */
import type { DeploymentReview } from '@corvane/bridge/lambda/deploymentReview.ts';
import type { AccessLevel } from '@corvane/bridge/lambda/deployParams.ts';
import { normalizeIamActions } from '@corvane/bridge/lambda/policy/actions.ts';
import {
  CollapsibleSection,
  FieldHint,
  InlineNotice,
  OptionCard,
  RadioGroup,
  RadioGroupOption,
  TextField,
} from '../../ui/index.ts';
import type { FormProps } from '../form/formProps.ts';
import { accessLevels } from '../form/optionTables.ts';
import { splitList } from '../form/splitList.ts';
import { usesExistingRole } from '../roles/roleChoice.ts';

/**
 * The review is optional, so whatever is read from it below needs a fallback.
 */
interface Props extends FormProps {
  /** Once there is one. */
  review: DeploymentReview | undefined;
}

/** What the function may do, and whether it could start itself. */
export function LambdaPermissionsPanel({ form, change, review }: Props) {
  // Without a review all three come out of an empty object: the list of actions falls back to an
  // empty one, and the other two stay undefined and hide their parts. This `accessLevel` is the
  // review's, whereas the radio group shows the form's, which can also be 'auto'.
  const { inferredActions = [], accessLevel, policy } = review?.permissions ?? {};
  // Stays undefined without a level, which drops the whole sentence from the header. Any level
  // other than 'read' is shown as read & write.
  const effective = accessLevel && (accessLevel === 'read' ? 'read only' : 'read & write');
  // An existing role chosen in the form goes before what the review says about a role that exists,
  // so at most one of the two hints appears.
  return (
    <section className="grid gap-3">
      <header>
        <h3 className="font-medium text-sm">Permissions</h3>
        <p className="wrap-anywhere text-muted text-xs">
          The execution role is scoped to {form.bucketName}.{effective && ` Effective access: ${effective}.`}
        </p>
      </header>
      <RadioGroup
        aria-label="Access"
        className="@2xl:grid-cols-3"
        value={form.accessLevel}
        onValueChange={(next) => change({ accessLevel: next as AccessLevel | 'auto' })}
      >
        {accessLevels.map(({ id, label, description }) => (
          <RadioGroupOption key={id} card value={id} title={label} description={description} />
        ))}
      </RadioGroup>
      {inferredActions.length > 0 && <FieldHint>Detected in code: {inferredActions.join(', ')}</FieldHint>}
      <div className="grid @2xl:grid-cols-2 items-start gap-4">
        <TextField
          label="Additional actions"
          className="font-mono"
          placeholder="s3tables:PutTableData, sqs:SendMessage"
          fault={faultIn(form.extraActions)}
          hint="Non-S3 actions apply to all resources; review before deploying. IAM and STS actions are refused."
          value={form.extraActions}
          onChange={(extraActions) => change({ extraActions })}
        />
        <TextField
          label="Output prefix"
          className="font-mono"
          placeholder="processed/"
          hint="Where the handler writes in this bucket, to tell whether that starts it again."
          value={form.outputPrefix}
          onChange={(outputPrefix) => change({ outputPrefix })}
        />
      </div>
      {usesExistingRole(form) ? (
        <FieldHint>
          You chose an existing execution role. Corvane leaves it unchanged; the policy below is what the
          function needs, and preflight warns about anything the role lacks.
        </FieldHint>
      ) : (
        review?.role.exists && (
          <FieldHint>
            The existing role is reused. If Corvane created it, its policy is updated to match; otherwise it's
            left unchanged and the deploy shows what it needs.
          </FieldHint>
        )
      )}
      {policy && (
        <CollapsibleSection title="Policy document">
          <pre className="wrap-anywhere select-text whitespace-pre-wrap rounded-md bg-canvas p-3 font-mono text-xs">
            {JSON.stringify(policy, null, 2)}
          </pre>
        </CollapsibleSection>
      )}
      {review && review.recursion.risk !== 'none' && (
        <RecursionNotice form={form} change={change} recursion={review.recursion} />
      )}
    </section>
  );
}

/**
 * Shown for any risk other than 'none'. The texts of the reasons and suggestions serve as React
 * keys, so a text should not occur twice within its list.
 */
function RecursionNotice({ form, change, recursion }: FormProps & Pick<DeploymentReview, 'recursion'>) {
  // Only a high risk asks for the user's acknowledgement, which is stored in the form; a lower one
  // gives a warning and no card.
  const isHigh = recursion.risk === 'high';
  return (
    <div className="grid gap-2">
      <InlineNotice
        variant={isHigh ? 'danger' : 'warning'}
        title={isHigh ? 'This function will trigger itself' : 'This function may trigger itself'}
      >
        {recursion.reasons.map((reason) => (
          <p key={reason}>{reason}</p>
        ))}
        {recursion.suggestions.map((suggestion) => (
          <p key={suggestion}>Fix: {suggestion}</p>
        ))}
        <p>
          Lambda's recursive loop detection is turned on as a backstop, but it only stops a loop after about
          16 rounds.
        </p>
      </InlineNotice>
      {isHigh && (
        <OptionCard
          label="I've handled this in code (for example, skipping keys under the output prefix). Deploy anyway."
          checked={form.acknowledgeRecursionRisk}
          onChange={(acknowledgeRecursionRisk) => change({ acknowledgeRecursionRisk })}
        />
      )}
    </div>
  );
}

/**
 * Gives the message for the field of additional actions, or undefined when they are acceptable.
 */
function faultIn(extraActions: string): string | undefined {
  try {
    // Called only for its check: the normalized list is thrown away, and the form keeps the text
    // as it was typed.
    normalizeIamActions(splitList(extraActions));
    return undefined;
  } catch (error) {
    // The message of the thrown error is what the user reads under the field, so the wording in
    // `normalizeIamActions` is part of this interface.
    return (error as Error).message;
  }
}
