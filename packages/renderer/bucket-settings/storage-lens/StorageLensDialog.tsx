/*
 * Frames the Storage Lens view as a dialog and picks its content by provider: the dashboards on
 * AWS, a notice elsewhere. The dialog holds no state of its own; the caller owns `open` and learns
 * of changes through `onOpenChange`.
 */
import { ChartPie } from 'lucide-react';
import { NeedsAws, useProviderCapabilities } from '../../connections/index.ts';
import { DialogBody, focusSurface, WorkDialog } from '../../ui/index.ts';
import { Dashboards } from './Dashboards.tsx';

interface Props {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** The account's Storage Lens dashboards: what they tell of its storage, and which there are. */
export function StorageLensDialog({ open, onOpenChange }: Props) {
  return (
    <WorkDialog
      open={open}
      onOpenChange={onOpenChange}
      title={
        <>
          <ChartPie aria-hidden />
          S3 Storage Lens
        </>
      }
      description="Account-wide storage analytics. Free metrics for the default dashboard and any CloudWatch-publishing custom dashboards."
      className="max-w-5xl [--tall-height:36rem]"
      // Nothing can be chosen before the dashboards are known.
      onOpenAutoFocus={focusSurface}
    >
      <DialogBody className="flex flex-col gap-4">
        <Content />
      </DialogBody>
    </WorkDialog>
  );
}

function Content() {
  const { isCompatible } = useProviderCapabilities();
  // On a compatible server `Dashboards` is not rendered at all, so none of its requests goes to a
  // server that could not answer them.
  if (!isCompatible) return <Dashboards />;
  return (
    <NeedsAws
      feature="Storage Lens"
      description="AWS makes these dashboards of the buckets in an AWS account. The server that you are connected to has none."
      icon={<ChartPie />}
      className="flex-1"
    />
  );
}
