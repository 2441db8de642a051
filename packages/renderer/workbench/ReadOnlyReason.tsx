import { InlineNotice } from '../ui/index.ts';

/** Says that something cannot be done on a read-only profile, such as "tag editing", and how that can be changed. */
export function ReadOnlyReason({ what }: { what: string }) {
  return (
    <InlineNotice variant="warning" title={`Read-only profile: ${what} is disabled.`}>
      You can allow changes above the list of objects.
    </InlineNotice>
  );
}
