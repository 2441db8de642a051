import { lazy, Suspense, useEffect, useState } from 'react';
import { subscribeWindowEvent } from '../../window/index.ts';

const CostExplorerDialog = lazy(async () => ({
  default: (await import('./CostExplorerDialog.tsx')).CostExplorerDialog,
}));

/** Opens the costs when any part of the window asks for them. Mounted once. */
export function CostExplorerHost({ bucketName }: { bucketName: string }) {
  const [isOpen, setIsOpen] = useState<boolean>();
  useEffect(() => subscribeWindowEvent('mirelo:open-cost-explorer', () => setIsOpen(true)), []);
  if (isOpen === undefined) return null;
  return (
    <Suspense>
      <CostExplorerDialog isOpen={isOpen} onOpenChange={setIsOpen} bucketName={bucketName} />
    </Suspense>
  );
}
