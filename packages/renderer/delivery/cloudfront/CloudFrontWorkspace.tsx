/*
 * Renders the CloudFront page for an AWS connection, or just a notice when the connection is an
 * S3-compatible endpoint. The outer component owns which dialog is open, so that an incoming
 * request, a button and a change of connection all act on one state. The inner component reads the
 * distributions, shows them or the state of the reading, and reports through `onOpen` what to open
 * or close. A request that names a dialog opens it; one that names none makes the inner component
 * read the list again.
 */
import { Plus, RefreshCw } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { useConnectionKey, useProviderCapabilities } from '../../connections/index.ts';
import { dataOf } from '../../requests/index.ts';
import { Button, IconButton, InlineNotice, PageState } from '../../ui/index.ts';
import { useOpenRequest, type WorkspaceProps } from '../../window/index.ts';
import { OriginAccessControlsDialog } from './access-controls/OriginAccessControlsDialog.tsx';
import { CreateDistributionDialog } from './create/CreateDistributionDialog.tsx';
import { DistributionTable } from './DistributionTable.tsx';
import { useDistributions } from './useDistributions.ts';

/**
 * `as const` keeps the literal names, so `DialogName` follows this list and `find` below turns a
 * free action string into one of them or undefined.
 */
const dialogs = ['create-distribution', 'origin-access-controls'] as const;
type DialogName = (typeof dialogs)[number];

/** Lists the account's distributions, and makes and changes them. */
export function CloudFrontWorkspace({ selectedBucket, request }: WorkspaceProps) {
  const { isCompatible } = useProviderCapabilities();
  const { connection } = useConnectionKey();
  // An action that names no dialog gives undefined here, and passing that to `setOpen` closes
  // whatever is open.
  const asked = isCompatible ? undefined : dialogs.find((dialog) => dialog === request?.action);
  const [open, setOpen] = useState(asked);
  // What was asked for on a compatible server does not open later, on an account of AWS.
  useOpenRequest(request?.nonce, () => setOpen(asked));

  const [seenConnection, setSeenConnection] = useState(connection);
  // Compared during rendering, so React starts over with the new state before the children show
  // anything. `seenConnection` has to be updated in the same pass, or the condition would stay
  // true and rendering would repeat without end. The create dialog is left open across the change.
  if (connection !== seenConnection) {
    setSeenConnection(connection);
    // They were those of another account.
    if (open === 'origin-access-controls') setOpen(undefined);
  }

  // Returning here keeps `Distributions` unmounted, so `useDistributions` does not run for an
  // endpoint without CloudFront.
  if (isCompatible)
    return (
      <Page>
        <InlineNotice title="CloudFront needs an AWS connection">
          The active connection is an S3-compatible endpoint. CloudFront is an AWS service, so distributions
          and Origin Access Controls are unavailable here. Switch to an AWS profile to manage CloudFront.
        </InlineNotice>
      </Page>
    );
  return <Distributions request={request} selectedBucket={selectedBucket} open={open} onOpen={setOpen} />;
}

interface Props extends Pick<WorkspaceProps, 'request' | 'selectedBucket'> {
  open: DialogName | undefined;
  /**
   * Called without a dialog, it closes the open one.
   */
  onOpen: (dialog?: DialogName) => void;
}

function Distributions({ request, selectedBucket, open, onOpen }: Props) {
  const reading = useDistributions();
  useOpenRequest(request?.nonce, () => {
    if (!dialogs.some((dialog) => dialog === request?.action)) void reading.refetch();
  });
  // Stays undefined while there is no data, so the empty state below, which asks for a length of
  // exactly 0, does not appear before an answer.
  const distributions = dataOf(reading)?.distributions;
  const create = (
    <Button onClick={() => onOpen('create-distribution')}>
      <Plus aria-hidden />
      Create Distribution
    </Button>
  );
  // The create dialog is rendered even while closed, which is what keeps its entries between
  // openings. The access control dialog is mounted just while open and starts with fresh state
  // each time.
  return (
    <Page
      actions={
        <>
          <Button variant="outline" onClick={() => onOpen('origin-access-controls')}>
            Origin Access Controls
          </Button>
          <IconButton
            label="Refresh CloudFront distributions"
            variant="outline"
            loading={reading.isFetching}
            onClick={() => reading.refetch()}
          >
            <RefreshCw />
          </IconButton>
          {create}
        </>
      }
    >
      {reading.isError && (
        <InlineNotice variant="danger" title="CloudFront could not be loaded">
          {messageOf(reading.error, 'Failed to fetch distributions')}
        </InlineNotice>
      )}
      {reading.isPending && <PageState variant="loading" title="Loading distributions…" />}
      {distributions?.length === 0 && (
        <PageState
          variant="empty"
          title="No distributions found"
          description="Create a distribution to deliver S3 or custom-origin content through CloudFront."
        />
      )}
      {!!distributions?.length && <DistributionTable distributions={distributions} />}
      <CreateDistributionDialog
        isOpen={open === 'create-distribution'}
        onOpenChange={(isOpen) => onOpen(isOpen ? 'create-distribution' : undefined)}
        initialBucket={selectedBucket}
      />
      {open === 'origin-access-controls' && <OriginAccessControlsDialog onClose={() => onOpen()} />}
    </Page>
  );
}

/**
 * Frames both the notice and the list, so the heading stays the same; the notice passes no
 * actions.
 */
function Page({ actions, children }: { actions?: ReactNode; children: ReactNode }) {
  return (
    <section aria-labelledby="cloudfront-title" className="flex flex-col gap-5 px-8 py-7">
      <header className="flex flex-wrap items-start justify-between gap-3">
        <div>
          <h1 id="cloudfront-title" className="font-semibold text-xl">
            CloudFront Distributions
          </h1>
          <p className="mt-0.5 text-muted">Create and manage CDN distributions for S3 and custom origins.</p>
        </div>
        <div className="flex flex-wrap items-center gap-2">{actions}</div>
      </header>
      {children}
    </section>
  );
}
