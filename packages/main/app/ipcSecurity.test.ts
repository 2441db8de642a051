import type { Frame, Page } from '@corvane/shell';
import { expect, it } from 'vitest';
import { ipcSenderRejection } from './ipcSecurity.ts';

const frame = (parent: Frame | null = null, detached = false): Frame => ({ parent, detached });
const current = frame();
const page = { mainFrame: current } as Page;
const window = { page, isDestroyed: false };

it.each([
  ['the current document', { page, frame: current }, window, null],
  ['before there is a window', { page, frame: current }, null, 'no-main-window'],
  ['after it was destroyed', { page, frame: current }, { page, isDestroyed: true }, 'no-main-window'],
  ['another window', { page: { mainFrame: current } as Page, frame: current }, window, 'other-web-contents'],
  ['no frame', { page, frame: null }, window, 'no-sender-frame'],
  ['an embedded frame', { page, frame: frame(current) }, window, 'child-frame'],
  ['an embedded frame that was removed', { page, frame: frame(current, true) }, window, 'child-frame'],
  ['a document that a reload has replaced', { page, frame: frame(null, true) }, window, 'detached-frame'],
  ['another top frame', { page, frame: frame() }, window, 'other-frame'],
])('judges a request from %s', (_name, sender, mainWindow, rejection) => {
  expect(ipcSenderRejection(sender, mainWindow)).toBe(rejection);
});
