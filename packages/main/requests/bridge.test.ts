/*
 * Tests how handlers are tied to the declared requests and events, both at run time and by the
 * type checker. A small topic with the three ways of declaring a request is registered in a real
 * registry, which is then asked by channel as a window would do. The second test matters mostly to
 * the type checker.
 */
import { ask, event, packed, reply, request } from '@corvane/bridge/declare.ts';
import type { RequestEvent } from '@corvane/shell';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { expect, it } from 'vitest';
import { push, registerHandler, registerHandlers } from './bridge.ts';

type Listed = { success: true; names: string[] } | { success: false; error: string };
/**
 * Covers an input given as one record, arguments packed into a record, and a request without
 * input.
 */
const topic = {
  list: request<{ prefix: string }, Listed>('list', 'reads'),
  rename: packed('rename', 'changes', (from: string, to: string) => ({ from, to }), reply<string>()),
  count: ask<number>('count', 'reads'),
};
/**
 * Lacks the channel, which each call adds.
 */
const asker = { page: {}, frame: null } as Omit<RequestEvent, 'channel'>;

it('answers the requests of a topic, each with its own handler', async () => {
  const registry = new RequestRegistry();
  registerHandlers(
    registry,
    topic,
  )({
    list: ({ prefix }) => ({ success: true, names: [prefix] }),
    rename: async ({ from, to }, { page }) => `${from} ${to} ${page === asker.page}`,
    count: () => 3,
  });
  const answer = (channel: string, input?: unknown) => registry.answer({ ...asker, channel }, input);
  expect(await answer('list', { prefix: 'a/' })).toEqual({ success: true, names: ['a/'] });
  // The `true` shows that the handler was given the very page that asked.
  expect(await answer('rename', { from: 'a', to: 'b' })).toBe('a b true');
  expect(await answer('count')).toBe(3);
  // A channel takes one handler; a second must fail rather than replace the first.
  expect(() => registerHandler(registry, topic.count)(() => 4)).toThrow('registered already');
});

// Each expected error has to occur, or the type check itself fails. The lines still run, so every
// registration uses a channel of its own.
it('lets the type checker refuse what does not fit the declarations', () => {
  const registry = new RequestRegistry();
  const pushed: unknown[] = [];
  const page = { send: (...message: unknown[]) => void pushed.push(message) };
  const moved = event<{ region: string }>('moved');

  // @ts-expect-error A handler is missing.
  registerHandlers(registry, { count: topic.count })({});
  // @ts-expect-error The reply lacks its names.
  registerHandler(registry, topic.list)(() => ({ success: true }));
  // @ts-expect-error The input is a record.
  registerHandler(registry, topic.rename)((from: string) => from);
  // @ts-expect-error The event brings a Region.
  push(page, moved, { bucket: 'b' });

  push(page, moved, { region: 'eu-west-1' });
  push(null, moved, { region: 'eu-west-1' });
  expect(pushed.at(-1)).toEqual(['moved', { region: 'eu-west-1' }]);
  // The push with the wrong payload goes out too, as types are not checked at run time; the one to
  // `null` sends nothing.
  expect(pushed).toHaveLength(2);
});
