/*
 * Mounts a React root of its own beside the running window, with a button that asks for
 * confirmation and sends its request only once that is given. Context does not reach from one root
 * into another, so the providers are put around the button again. The outcome, be it a refusal,
 * the buckets or an error, appears inside the button.
 */
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { BillableOperationProvider, useBillableOperation } from '../cost/index.ts';
import { ToastProvider } from '../ui/index.ts';

/** Adds a button to the running window that lists the buckets, as a screen does it whose request costs money. */
export function showBillableAction(): void {
  const place = document.body.appendChild(document.createElement('div'));
  // Fixed in the bottom left corner, it takes no room in the window's layout.
  place.style.cssText = 'position: fixed; inset: auto auto 0 0';
  createRoot(place).render(
    <ToastProvider>
      <BillableOperationProvider currentRegion={() => 'us-east-1'}>
        <ListBuckets />
      </BillableOperationProvider>
    </ToastProvider>,
  );
}

function ListBuckets() {
  const confirm = useBillableOperation();
  const [outcome, setOutcome] = useState('');
  const list = async () => {
    if (!(await confirm({ operation: 's3-global-search', resource: 's3://' }))) return setOutcome('Declined');
    const reply = await api.refreshBuckets();
    setOutcome(reply.success ? `${reply.buckets.join()} listed` : reply.error);
  };
  return (
    <button type="button" onClick={list}>
      List the buckets <output>{outcome}</output>
    </button>
  );
}
