/*
 * Shows two checks of a bucket, its CORS rule for browser uploads and the public reading of hosted
 * pages, each as a banner with its remedy. Both banners go through the same states: nothing while
 * the check is pending, a retry if it failed, a green notice with an undo button, or a warning. A
 * change runs from the question through `actions.run` to the request, and the object returned at
 * the end describes the outcome. The changes name the check they make old, so the banner can
 * follow.
 */
import { messageOf } from '../../answers/messageOf.ts';
import { useChange } from '../../requests/index.ts';
import { Alert, askToConfirm, Button, InlineNotice, NoticeButton } from '../../ui/index.ts';
import type { Actions } from './useActions.ts';
import { useDropZoneCors, useDropZonePublicAccess } from './useDropZones.ts';

interface Props {
  bucketName: string;
  actions: Actions;
}

/**
 * Shown as it stands, with its line breaks and bullets. Only the bucket name is filled in; the
 * methods, origins and age are plain text that nothing here ties to the rule `dropZonesApplyCors`
 * writes, so a change to that rule has to be repeated here.
 */
const corsQuestion = (bucketName: string) => `Apply Drop Zones CORS rule to '${bucketName}'?

This adds a single tagged rule (mirelo-dropzones):
  • Methods: POST, GET, HEAD
  • Origins: * (any browser, any origin)
  • Allowed headers: *
  • Exposed headers: ETag
  • MaxAgeSeconds: 3000

Why "*"? Drop Zone upload pages can be hosted anywhere (a vendor portal, a S3-hosted page, a one-off email). A wildcard origin is the only practical setting for that use case.

Trade-off: any web page can issue cross-origin preflight requests to this bucket. The presigned POST policy still constrains uploads to the configured prefix, max size, and expiry — but if this bucket serves production assets via signed URLs or hosts a website with same-origin assumptions, consider configuring a tighter rule (specific origins) by hand instead.

Existing CORS rules are preserved (this rule is appended, not replaced).`;

/** Whether the bucket takes files from web pages, with a way to change that. */
export function CorsBanner({ bucketName, actions }: Props) {
  const cors = useDropZoneCors(bucketName);
  // Shared by applying and removing, since both make the same check old. The bucket name in the
  // key leaves the checks of other buckets alone.
  const touches = () => [['dropZones', 'cors', bucketName]];
  const apply = useChange({
    request: () => api.dropZonesApplyCors({ bucketName }),
    reason: 'Failed to apply CORS',
    touches,
  });
  const remove = useChange({
    request: () => api.dropZonesRemoveCors({ bucketName }),
    reason: 'Failed to remove CORS',
    touches,
  });

  const configure = async () => {
    const question = {
      title: 'Configure Drop Zones CORS?',
      message: corsQuestion(bucketName),
      confirmLabel: 'Configure CORS',
    };
    // Asked outside `actions.run`, so the action does not count as running while the question is
    // open, and a refusal ends here with nothing sent.
    if (!(await askToConfirm(question))) return;
    // The first argument is the name that the 'Configure' button passes to `isRunning`; if the two
    // differ, the button no longer shows its progress.
    await actions.run('apply CORS', 'CORS update failed', async () => {
      // Awaited before the outcome is returned, so a failed request throws past the success text.
      await apply();
      return { title: 'CORS configured', message: 'Bucket now accepts POST uploads from any origin.' };
    });
  };
  const disable = async () => {
    const question = {
      title: 'Disable Drop Zones CORS?',
      message: `Disable Drop Zones CORS on '${bucketName}'?\n\nThis removes the mirelo-dropzones rule. Any other Drop Zones on this bucket will stop accepting browser POSTs. Other CORS rules you've added are kept.`,
      confirmLabel: 'Disable CORS',
    };
    if (!(await askToConfirm(question))) return;
    await actions.run('remove CORS', 'Disable CORS failed', async () => {
      const outcome = await remove();
      // The request can succeed without having found a rule. That is told as information with the
      // reason given, not as a success or an error.
      if (!outcome.removed) return { variant: 'info', title: 'Nothing to disable', message: outcome.reason };
      // `deletedAll` tells whether the bucket's whole CORS configuration went along with the rule
      // or other rules remain.
      return {
        title: 'CORS disabled',
        message: outcome.deletedAll
          ? "Removed the rule and cleared the bucket's CORS config."
          : 'Removed the mirelo-dropzones rule. Other CORS rules kept.',
      };
    });
  };

  // The order matters: `cors.data` is read further down without a check, so the pending and failed
  // states have to leave first.
  if (cors.isPending) return null;
  if (cors.isLoadingError)
    return <CheckFailure what="whether the bucket takes uploads from web pages" check={cors} />;
  // The undo button is offered only where the rule was found, and the warning with its 'Configure'
  // button only where it was not.
  if (cors.data.configured)
    return (
      <Good
        text="CORS allows POST uploads."
        label="Disable CORS"
        hint="Remove the mirelo-dropzones CORS rule from this bucket"
        pending={actions.isRunning('remove CORS') ? 'Disabling…' : undefined}
        onUndo={disable}
      />
    );
  return (
    <Alert variant="warning" title="CORS not configured for POST uploads">
      Browser uploads will fail until the bucket allows POST from a remote origin.
      <NoticeButton loading={actions.isRunning('apply CORS')} loadingText="Configuring…" onClick={configure}>
        Configure
      </NoticeButton>
    </Alert>
  );
}

/** Whether everybody can open hosted pages, with a way to end that. */
export function PublicAccessBanner({ bucketName, actions }: Props) {
  const access = useDropZonePublicAccess(bucketName);
  const revoke = useChange({
    request: () => api.dropZonesRevokePublicAccess({ bucketName }),
    reason: 'Failed to revoke public access',
    // A different key from the CORS check, so revoking does not make that one old.
    touches: () => [['dropZones', 'publicAccess', bucketName]],
  });

  const ask = async () => {
    const question = {
      title: 'Revoke public access?',
      message: `Revoke public read on '${bucketName}/dropzones/*'?\n\nThis removes the DropZonesPublicRead bucket-policy statement. Existing hosted Drop Zones pages on this bucket will start returning AccessDenied. Block Public Access flags are left as-is.`,
      confirmLabel: 'Revoke access',
    };
    // As with CORS, a refusal leaves before the action is started.
    if (!(await askToConfirm(question))) return;
    // 'revoke' has to match the name given to `isRunning` below, which turns the button's text to
    // 'Revoking…'.
    await actions.run('revoke', 'Revoke failed', async () => {
      const outcome = await revoke();
      // Without a statement to remove, the reason from the reply is shown as information.
      if (!outcome.removed) return { variant: 'info', title: 'Nothing to revoke', message: outcome.reason };
      return {
        title: 'Public access revoked',
        message: outcome.deletedAll
          ? 'Removed the statement and cleared the bucket policy.'
          : 'Removed the DropZonesPublicRead statement. Other statements kept.',
      };
    });
  };

  // Both states return before `access.data.ok` is read, as in the CORS banner.
  if (access.isPending) return null;
  if (access.isLoadingError) return <CheckFailure what="who can open hosted pages" check={access} />;
  if (access.data.ok)
    return (
      <Good
        text="Hosted pages are publicly readable."
        label="Revoke"
        hint="Remove the DropZonesPublicRead bucket-policy statement"
        pending={actions.isRunning('revoke') ? 'Revoking…' : undefined}
        onUndo={ask}
      />
    );
  // This warning has no button of its own, because access is granted by hosting a zone; the text
  // sends the user there.
  return (
    <Alert variant="warning" title="Hosted pages won't be publicly readable yet">
      Click Host on a zone to grant scoped public read on dropzones/*. Vendor uploads stay private.
    </Alert>
  );
}

interface GoodProps {
  text: string;
  label: string;
  hint: string;
  /** What the button says while it works. */
  pending: string | undefined;
  onUndo: () => void;
}

/**
 * `pending` does two jobs: any text puts the button into its loading state and is shown there,
 * while undefined leaves the button idle and `loadingText` out of its props altogether.
 */
function Good({ text, label, hint, pending, onUndo }: GoodProps) {
  return (
    <InlineNotice variant="success" className="items-center py-1 [&>svg]:mt-0">
      <div className="flex items-center justify-between gap-2">
        {text}
        <Button
          size="sm"
          variant="ghost"
          className="text-ink"
          title={hint}
          loading={!!pending}
          {...(pending && { loadingText: pending })}
          onClick={onUndo}
        >
          {label}
        </Button>
      </div>
    </InlineNotice>
  );
}

/**
 * `what` has to finish the sentence "Couldn't find out …", for example 'who can open hosted
 * pages'. `check` asks only for the parts used here, so the results of both hooks fit.
 */
interface CheckFailureProps {
  what: string;
  check: { error: Error; isFetching: boolean; refetch: () => unknown };
}

/**
 * The retry button calls the failed check's own `refetch` and shows progress from `isFetching`, so
 * it needs no state.
 */
function CheckFailure({ what, check }: CheckFailureProps) {
  return (
    <Alert variant="warning" title={`Couldn't find out ${what}`}>
      {messageOf(check.error, '')}
      <NoticeButton loading={check.isFetching} onClick={check.refetch}>
        Try again
      </NoticeButton>
    </Alert>
  );
}
