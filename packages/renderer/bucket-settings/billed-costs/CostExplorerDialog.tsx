import { CircleDollarSign } from 'lucide-react';
import { ProviderCapabilityGate } from '../../connections/index.ts';
import { DialogBody, WorkDialog } from '../../ui/index.ts';
import { CostsSection } from './CostsSection.tsx';

interface Props {
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  /** Empty while no bucket is shown. */
  bucketName: string;
}

/** What AWS has billed, for who wants to see it without the settings of a bucket. */
export function CostExplorerDialog({ isOpen, onOpenChange, bucketName }: Props) {
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={onOpenChange}
      className="w-[95%] max-w-4xl"
      title={
        <>
          <CircleDollarSign aria-hidden />
          Cost Explorer
        </>
      }
      description="What AWS has billed for Amazon S3, month by month."
    >
      <DialogBody>
        <ProviderCapabilityGate capability="costs" feature="Cost Explorer">
          <CostsSection bucketName={bucketName} />
        </ProviderCapabilityGate>
      </DialogBody>
    </WorkDialog>
  );
}
