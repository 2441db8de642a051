import { lazy } from 'react';

/** The kit's reference page, loaded when it is shown: put it into a `Suspense`. */
export const LazyUiFoundationView = lazy(async () => ({
  default: (await import('./UiFoundationView.tsx')).UiFoundationView,
}));
