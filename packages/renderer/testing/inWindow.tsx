import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { vi } from 'vitest';
import { BillableOperationContext, type ConfirmBillableOperation } from '../cost/index.ts';
import { tools } from '../tools.ts';
import { ToastProvider } from '../ui/index.ts';
import { ToolsContext } from '../window/index.ts';

/** Stands for the review of costs and permissions in a test: it approves, unless the test says otherwise. */
export const review = vi.fn<ConfirmBillableOperation>();

/** What the window has around each of its screens. No toast leaves by itself while a busy machine takes its time. */
export function inWindow(screen: ReactNode) {
  return (
    <QueryClientProvider client={new QueryClient()}>
      <ToastProvider duration={60_000}>
        <BillableOperationContext value={review}>
          <ToolsContext value={tools}>{screen}</ToolsContext>
        </BillableOperationContext>
      </ToastProvider>
    </QueryClientProvider>
  );
}
