/*
 * Renders the choice between a new role and an existing one and, for an existing one, a filterable
 * list beside a free ARN field. The answer lives in the form that the caller owns: list and field
 * write it through the same callback, so a pick from the list shows up in the field and a typed
 * ARN can select its entry in the list. RoleList reads the roles of a region and deals with
 * loading and failure, and ListedRoles narrows and caps what was read. The ARN field does not
 * depend on that read, so a role can still be entered when listing fails.
 */
import type { ExecutionRole } from '@corvane/bridge/lambda/executionRoles.ts';
import { type ReactNode, useState } from 'react';
import { RereadFailure } from '../../bucket-settings/index.ts';
import { useRead } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import {
  Button,
  ChoiceField,
  FieldHint,
  InlineNotice,
  RadioGroup,
  RadioGroupOption,
  TextField,
} from '../../ui/index.ts';
import type { FormProps } from '../form/formProps.ts';
import { existingRoleError, filterExecutionRoles, usesExistingRole } from '../roles/roleChoice.ts';

/**
 * The most options that the dropdown offers at once. With 450 matches the first 300 are offered
 * and a hint says that some are left out; with exactly 300 the hint appears only if the answer
 * itself was truncated.
 */
const ROLE_LIST_LIMIT = 300;

/**
 * Both texts come from the caller, which knows the review; this component only decides whether
 * they are shown.
 */
interface Props extends FormProps {
  /** The name for a new role. */
  roleName: string;
  /** Why another role would be better. */
  warning: string | undefined;
}

/** Chooses what the function runs as: a role of its own, or one that is there and stays as it is. */
export function ExecutionRolePicker({ form, change, roleName, warning }: Props) {
  // Serves both the list and the text field, so a typed ARN is marked as coming from the picker
  // too. ARN and source change together in one update and cannot drift apart.
  const choose = (existingRoleArn: string) => change({ existingRoleArn, existingRoleSource: 'picker' });
  // A blank field is not reported as an error here, since nothing has been entered yet. While
  // there is a fault, the warning below is held back, so the two never show together.
  const fault = form.existingRoleArn.trim() ? existingRoleError(form) : undefined;
  return (
    <section className="grid gap-3">
      <header>
        <h3 className="font-medium text-sm">Execution role</h3>
        <p className="text-muted text-xs">The IAM role the function runs as.</p>
      </header>
      <RadioGroup
        aria-label="Execution role"
        className="@2xl:grid-cols-2"
        value={form.executionRoleMode}
        onValueChange={(mode) => change({ executionRoleMode: mode as typeof form.executionRoleMode })}
      >
        <RadioGroupOption card value="create" title="Create a new role (default)" />
        <RadioGroupOption card value="existing" title="Use an existing role" />
      </RadioGroup>
      {usesExistingRole(form) ? (
        <>
          <RoleList region={form.region} chosen={form.existingRoleArn.trim()} onChoose={choose} />
          <TextField
            label="Role ARN"
            className="font-mono"
            placeholder="arn:aws:iam::123456789012:role/my-lambda-role"
            fault={fault}
            value={form.existingRoleArn}
            onChange={choose}
          />
          {!fault && warning && <InlineNotice variant="warning">{warning}</InlineNotice>}
          <FieldHint>
            Corvane uses this role exactly as it is: it never attaches, edits, detaches or deletes its
            policies, and rollback leaves it alone. The role must be in this account and trust
            lambda.amazonaws.com. Preflight lists the permissions the function needs and warns about any the
            role lacks.
          </FieldHint>
        </>
      ) : (
        <FieldHint className="wrap-anywhere">
          Corvane creates <code>{roleName}</code> (or updates it if Corvane created it earlier), trusted by
          Lambda, with CloudWatch Logs access{form.enableXray && ', X-Ray write access'} and a policy scoped
          to <code>{form.bucketName}</code>.
        </FieldHint>
      )}
    </section>
  );
}

/**
 * The chosen ARN arrives trimmed, because it is compared with the listed ARNs for exact equality.
 */
interface RoleListProps {
  region: string;
  chosen: string;
  onChoose: (arn: string) => void;
}

/**
 * Reads the roles under a key that includes the region, so another region is a separate read and
 * not a reuse of the earlier answer.
 */
function RoleList({ region, chosen, onChoose }: RoleListProps) {
  const reading = useRead({
    key: ['lambdaExecutionRoles', region],
    request: () => api.lambdaBuilderListExecutionRoles({ region }),
    // A denied read shows the given error as it is. Any other failure gets the advice to paste the
    // ARN added to it.
    reason: ({ accessDenied, error }) =>
      accessDenied ? error : `Could not list roles: ${error} You can paste the role ARN instead.`,
  });
  // Built once and placed in either outcome, so the read can be repeated after a failure as well
  // as from the loaded list. It is disabled during a fetch, so clicks cannot pile up.
  const refresh = (
    <Button
      variant="outline"
      className="justify-self-start"
      disabled={reading.isFetching}
      onClick={() => void reading.refetch()}
    >
      {reading.isFetching ? 'Loading…' : 'Refresh'}
    </Button>
  );
  // Past this check there is data to spread into the list. A first read that failed falls through
  // to the notice below, while RereadFailure covers trouble with a later one and leaves the list
  // in place.
  if (!reading.isPending && !reading.isLoadingError) {
    return (
      <>
        <RereadFailure what="roles" reading={reading} />
        <ListedRoles {...reading.data} chosen={chosen} onChoose={onChoose} refresh={refresh} />
      </>
    );
  }
  return (
    <div className="grid gap-3">
      {reading.isPending ? (
        <FieldHint>Looking for roles that Lambda can assume…</FieldHint>
      ) : (
        <InlineNotice variant="warning">{reading.error.message}</InlineNotice>
      )}
      {refresh}
    </div>
  );
}

interface ListedRolesProps extends Omit<RoleListProps, 'region'> {
  roles: ExecutionRole[];
  /**
   * Set when the answer does not hold every role, in which case the filter may miss one that
   * exists.
   */
  truncated: boolean;
  /** Reads them again. */
  refresh: ReactNode;
}

function ListedRoles({ roles, truncated, chosen, onChoose, refresh }: ListedRolesProps) {
  const [filter, setFilter] = useState('');
  // Filtering comes before the cut, so a role beyond the first 300 can still be reached by typing
  // part of its name. The filter works on the roles already read and asks for no new ones.
  const found = filterExecutionRoles(roles, filter);
  const listed = found.slice(0, ROLE_LIST_LIMIT);
  return (
    <>
      <div className="grid @2xl:grid-cols-[1fr_1fr_auto] items-end gap-4">
        <TextField
          label="Filter roles"
          placeholder="Filter by name or path"
          value={filter}
          onChange={setFilter}
        />
        <ChoiceField
          label="Roles Lambda can assume"
          name="Existing execution role"
          disabled={listed.length === 0}
          placeholder={
            roles.length > 0
              ? `Choose one of ${formatCount(roles.length)} role(s)…`
              : 'No roles in this account trust lambda.amazonaws.com'
          }
          choices={Object.fromEntries(
            listed.map(({ roleArn, roleName, path }) => [roleArn, path === '/' ? roleName : path + roleName]),
          )}
          value={listed.some(({ roleArn }) => roleArn === chosen) ? chosen : ''}
          onChange={onChoose}
        />
        {refresh}
      </div>
      {(truncated || found.length > ROLE_LIST_LIMIT) && (
        <FieldHint>Not every role is listed. Filter by name or paste the role ARN below.</FieldHint>
      )}
    </>
  );
}
