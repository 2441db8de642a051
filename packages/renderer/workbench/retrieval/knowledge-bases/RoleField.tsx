/*
 * Offers the roles found for Bedrock as a choice, and falls back to a text field for an ARN when
 * the list is empty or could not be loaded. Both forms share the value, fault and change handler,
 * so the parent need not know which one is shown.
 */
import { explainFailure } from '../../../failures/index.ts';
import { useRead } from '../../../requests/index.ts';
import { ChoiceField, InlineNotice, TextField } from '../../../ui/index.ts';

interface Props {
  region: string;
  /** Its ARN. */
  value: string;
  fault: string | undefined;
  onChange: (arn: string) => void;
}

const needs =
  'It has to allow reading the folder, asking the model, and writing into the index. Corvane changes no role.';

/** The role that Bedrock takes on: one of those that let it, or any by its ARN where they may not be listed. */
export function RoleField({ region, value, fault, onChange }: Props) {
  // The key leaves out the region, unlike the other reads of this folder, so one cached list of
  // roles serves whichever region is open.
  const reading = useRead({
    key: ['retrieval', 'bedrockRoles'],
    request: () => api.zavuBedrockListRoles({ region }),
    select: ({ roles }) => roles,
    isGlobal: true,
  });
  // While loading, the choice is shown disabled and without entries, so the text field does not
  // flash up first. A loading error has no data to measure, hence the check before the length.
  if (reading.isPending || (!reading.isLoadingError && reading.data.length > 0)) {
    const roles = reading.isPending ? [] : reading.data;
    return (
      <ChoiceField
        label="Role for Bedrock"
        placeholder={reading.isPending ? 'Loading the roles…' : 'Pick a role'}
        hint={needs}
        fault={fault}
        disabled={reading.isPending}
        choices={Object.fromEntries(roles.map(({ name, arn }) => [arn, name]))}
        value={value}
        onChange={onChange}
      />
    );
  }
  return (
    <div className="grid gap-2">
      <TextField
        label="ARN of the role for Bedrock"
        placeholder="arn:aws:iam::123456789012:role/knowledge-bases"
        hint={needs}
        fault={fault}
        value={value}
        onChange={onChange}
      />
      <InlineNotice
        variant="warning"
        title={
          reading.isLoadingError
            ? 'The roles could not be listed'
            : 'No role of this account lets Bedrock take it on'
        }
      >
        {reading.isLoadingError
          ? explainFailure(reading.error, undefined, 'iam:ListRoles')
          : 'Make one in IAM that trusts bedrock.amazonaws.com, then refresh.'}
      </InlineNotice>
    </div>
  );
}
