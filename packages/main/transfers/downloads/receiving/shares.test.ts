/*
 * Checks how numbered things are dealt out as users join, ask, give back and leave. Four are
 * shared by two users, and each step compares how many promises of each have settled so far, a
 * rejection being noted as -1.
 */
import { setImmediate as turn } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { Shares } from './shares.ts';

it('gives all to one user, and to several the same', async () => {
  const shares = new Shares<string>(4);
  const held: Record<string, number[]> = { ada: [], bob: [] };
  const ask = (user: string) => {
    shares.take(user).then(
      (connection) => held[user]!.push(connection),
      () => held[user]!.push(-1),
    );
  };
  const counts = async () => {
    await turn();
    return Object.values(held).map((connections) => connections.length);
  };
  shares.join('ada');
  for (let index = 0; index < 6; index++) ask('ada');
  expect(await counts()).toEqual([4, 0]);

  shares.join('bob');
  for (let index = 0; index < 3; index++) ask('bob');
  expect(await counts()).toEqual([4, 0]);
  // Ada has asked earlier, but has her share.
  for (let index = 0; index < 2; index++) shares.giveBack('ada', held.ada!.pop()!);
  expect(await counts()).toEqual([2, 2]);
  // Ada falls to one, below the share of two, so her own waiting request gets it although Bob
  // waits too.
  shares.giveBack('ada', held.ada!.pop()!);
  expect(await counts()).toEqual([2, 2]);

  // Bob's two go to the free ones and his third request is rejected; Ada's last waiting request is
  // then met.
  shares.leave('bob', new Error('It was stopped.'));
  expect(await counts()).toEqual([3, 3]);
  expect(held.bob).toContain(-1);
  expect(new Set(held.ada).size).toBe(3);
});
