/*
 * Sets up error reporting and then draws the app inside the providers that it shares with the
 * Region listener and the approval host. The error boundary is outermost, so it also covers errors
 * thrown while the providers are drawn.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { AgentApprovalHost } from '../../agents/index.ts';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { BillableOperationProvider } from '../../cost/index.ts';
import { ToastProvider } from '../../ui/index.ts';
import { AppErrorBoundary } from '../diagnostics/AppErrorBoundary.tsx';
import { RegionListener } from '../diagnostics/RegionListener.tsx';
import { installRendererErrorReporting } from '../diagnostics/reportRendererError.ts';
import { App } from './App.tsx';
import { createQueryClient } from './queryClient.ts';

/** Draws the window into the element. */
export function mountRendererRoot(element: HTMLElement): void {
  // Comes before the first drawing, so that errors from it are reported too.
  installRendererErrorReporting();
  // The query client is made outside any component, so the repeated rendering of `StrictMode` does
  // not make a second one.
  createRoot(element).render(
    <StrictMode>
      <AppErrorBoundary>
        <QueryClientProvider client={createQueryClient()}>
          <ToastProvider>
            <BillableOperationProvider currentRegion={currentRegion}>
              <RegionListener />
              <App />
              <AgentApprovalHost />
            </BillableOperationProvider>
          </ToastProvider>
        </QueryClientProvider>
      </AppErrorBoundary>
    </StrictMode>,
  );
}

/** The Region whose prices count: the chosen one, or else the connection's own. AWS bills nothing on compatible servers. */
function currentRegion(): string | undefined {
  // Read from the stores at each call, so the answer is current without a new drawing. An empty
  // chosen Region also falls back to the connection's.
  const { endpointUrl, region } = credentialsStore.getState();
  return endpointUrl ? undefined : regionStore.getState().region || region;
}
