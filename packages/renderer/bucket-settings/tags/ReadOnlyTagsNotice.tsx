import { InlineNotice } from '../../ui/index.ts';

/** Says why the tags of a read-only profile cannot be changed. */
export function ReadOnlyTagsNotice() {
  return (
    <InlineNotice variant="warning" title="Read-only profile: tag editing is disabled.">
      Allow changes above the list of objects to edit tags.
    </InlineNotice>
  );
}
