import type { Api } from '@corvane/bridge/api.ts';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { App } from './app/App.tsx';
import './styles/main.css';

/** Put into the page by the main process before any script runs. */
declare const api: Api;

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <App api={api} />
  </StrictMode>,
);
