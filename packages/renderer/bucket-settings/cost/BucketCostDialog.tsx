/*
 * Shows the cost estimate of one bucket in a dialog that holds nothing to fill in. The frame draws
 * the title and the bucket's name, while an inner component reads the estimate and picks one of
 * four views: AWS only, calculating, failed, or the figures. `isOpen` goes to both, so the request
 * waits for the dialog to open.
 */
import { Calculator } from 'lucide-react';
import { useProviderCapabilities } from '../../connections/index.ts';
import {
  Button,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
  ExactName,
  PageState,
} from '../../ui/index.ts';
import { type ToolDialogProps, useTranslation } from '../../window/index.ts';
import { CostEstimate } from './CostEstimate.tsx';
import { useBucketCost } from './useBucketCost.ts';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName'>;

/** Tells what a bucket's storage costs in a month, and how old the figures for that are. */
export function BucketCostDialog({ isOpen, onOpenChange, bucketName }: Props) {
  const { t } = useTranslation();
  return (
    <Dialog open={isOpen} onOpenChange={onOpenChange}>
      <DialogContent
        className="max-w-md"
        onOpenAutoFocus={(event) => {
          // There is nothing to do in it, and the keyboard would begin at the button that closes it.
          event.preventDefault();
          // With the default prevented the focus would stay behind the dialog, so the element that
          // got the event takes it.
          (event.target as HTMLElement).focus();
        }}
      >
        <DialogHeader>
          <DialogTitle>{t('sidebar.cost.title')}</DialogTitle>
          <DialogDescription className="wrap-anywhere">
            <ExactName name={bucketName} />
          </DialogDescription>
        </DialogHeader>
        <div className="overflow-hidden rounded-md border border-line">
          <Estimate bucketName={bucketName} isOpen={isOpen} />
        </div>
      </DialogContent>
    </Dialog>
  );
}

function Estimate({ bucketName, isOpen }: Pick<Props, 'bucketName' | 'isOpen'>) {
  const { t } = useTranslation();
  const { isCompatible } = useProviderCapabilities();
  const reading = useBucketCost(bucketName, { enabled: isOpen });
  // Must come before the check for pending: on a compatible server the request is disabled, so the
  // reading would stay pending and the dialog would say forever that it is calculating.
  if (isCompatible) {
    return (
      <PageState
        variant="empty"
        icon={<Calculator />}
        title={t('sidebar.cost.awsOnly')}
        description={t('sidebar.cost.awsOnlyDetail')}
      />
    );
  }
  if (reading.isPending) return <PageState variant="loading" title={t('sidebar.cost.calculating')} />;
  // A loading error means that there is no earlier estimate to show. When a later renewal fails,
  // the old data is still there, and `CostEstimate` shows it with a notice.
  if (!reading.isLoadingError) return <CostEstimate reading={reading} />;
  return (
    <PageState
      variant="error"
      title={t('sidebar.cost.unavailable')}
      description={reading.error.message}
      action={
        <Button variant="outline" loading={reading.isFetching} onClick={() => reading.refetch()}>
          {t('sidebar.tryAgain')}
        </Button>
      }
    />
  );
}
