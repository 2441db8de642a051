import { InlineNotice } from '../ui/index.ts';

/** Says that the profile is read-only, and `what` cannot be done, as in "tag editing". */
export function ReadOnlyNotice({ what }: { what: string }) {
  return (
    <InlineNotice variant="warning" title={`Read-only profile: ${what} is disabled.`}>
      You can allow changes above the list of objects.
    </InlineNotice>
  );
}
