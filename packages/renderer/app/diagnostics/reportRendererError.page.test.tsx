/*
 * Exercises the error reporting and the diagnostics flags against a faked api and the page's own
 * localStorage. The rate limit is one module-level counter that the tests share, so the second
 * test moves its clock forward instead of starting afresh.
 */
import type { RendererErrorReport } from '@corvane/bridge/app/diagnostics.ts';
import { expect, it } from 'vitest';
import { answerApi } from '../../testing/index.ts';
import { collectDiagnosticsFlags } from './diagnosticsFlags.ts';
import { installRendererErrorReporting, reportRendererError } from './reportRendererError.ts';

function reports(): RendererErrorReport[] {
  const received: RendererErrorReport[] = [];
  answerApi({
    // The refusal does not reach the caller: reportRendererError returns true once the call is
    // made, without waiting for the reply.
    diagnosticsReportRendererError: async (report) => {
      received.push(report);
      return { success: false, error: 'Too many error reports; dropped' };
    },
  });
  return received;
}

it('reports what nothing has caught, until told to stop', () => {
  const received = reports();
  // A bare target keeps these events away from the handlers of the real window.
  const target = new EventTarget() as Window;
  const stop = installRendererErrorReporting(target);
  const fault = Object.assign(new TypeError('x is undefined'), { stack: 'at draw' });
  const rejection = (reason: unknown) =>
    new PromiseRejectionEvent('unhandledrejection', { promise: Promise.resolve(), reason });
  target.dispatchEvent(new ErrorEvent('error', { error: fault, message: 'Uncaught TypeError' }));
  // Without an error object the message is reported, and without either the next event gives
  // "Unknown error".
  target.dispatchEvent(new ErrorEvent('error', { message: 'Script error.' }));
  target.dispatchEvent(new ErrorEvent('error'));
  // An empty stack counts as none, so the report has no stack field.
  target.dispatchEvent(rejection({ message: 'refused', stack: '' }));
  target.dispatchEvent(rejection(''));
  stop();
  target.dispatchEvent(new ErrorEvent('error', { error: fault }));
  expect(received).toEqual([
    { kind: 'window.onerror', message: 'TypeError: x is undefined', stack: 'at draw' },
    { kind: 'window.onerror', message: 'Script error.' },
    { kind: 'window.onerror', message: 'Unknown error' },
    { kind: 'unhandledrejection', message: 'refused' },
    { kind: 'unhandledrejection', message: 'Unhandled promise rejection' },
  ]);
});

it('sends ten reports a minute, of limited length', () => {
  const received = reports();
  // A minute ahead, so the five reports of the test before do not use up this one's ten.
  const later = Date.now() + 60_000;
  const sent = Array.from({ length: 11 }, () =>
    reportRendererError('boundary', 'word '.repeat(9_999), '', later),
  );
  expect(sent).toEqual([...Array(10).fill(true), false]);
  expect(received).toHaveLength(10);
  expect(received[0]?.message.length).toBeLessThanOrEqual(4_000);
  expect(reportRendererError('boundary', 'again', undefined, later + 60_000)).toBe(true);
});

it('tells how the interface is set, as far as that can be read', () => {
  const language = navigator.language;
  // Cut-off JSON costs only the mode fields; the theme is still read.
  localStorage.setItem('mirelo:interface-mode', '{"state":');
  localStorage.setItem('theme', 'dark');
  expect(collectDiagnosticsFlags()).toEqual({ theme: 'dark', language });

  const state = { mode: 'essentials', useCases: ['files', 5, 'data'], alwaysShow: [] };
  localStorage.setItem('mirelo:interface-mode', JSON.stringify({ state, version: 1 }));
  localStorage.removeItem('theme');
  expect(collectDiagnosticsFlags()).toEqual({
    interfaceMode: 'essentials',
    essentialsMode: true,
    useCases: 'files,data',
    language,
  });
  localStorage.clear();
});
