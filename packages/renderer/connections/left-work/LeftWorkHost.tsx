import { describeLeftWork, type LeftWork, nameOfOwner } from '@corvane/bridge/connections/leftWork.ts';
import { useEffect, useEffectEvent, useRef } from 'react';
import { useToast } from '../../ui/index.ts';
import { findAccountOf, readLeftWork } from './leftWorkStore.ts';
import { useReturnToOwner } from './useReturnToOwner.ts';

/** In milliseconds: it comes while the user looks at the new account. */
const toldFor = 10_000;

/** Says what waits in an account, right after the user has left it and after a start. Mounted once. */
export function LeftWorkHost() {
  const { push } = useToast();
  const returnTo = useReturnToOwner();
  /** By owner: each ends the notice of what waited there. */
  const told = useRef(new Map<string, AbortController>());

  const tell = useEffectEvent(async () => {
    const works = await readLeftWork();
    const waiting = new Set(works.map(nameOf));
    for (const [name, notice] of told.current) {
      if (waiting.has(name)) continue;
      notice.abort();
      told.current.delete(name);
    }
    for (const work of works) {
      if (told.current.has(nameOf(work))) continue;
      const notice = new AbortController();
      told.current.set(nameOf(work), notice);
      push({
        title: describeLeftWork(work),
        duration: toldFor,
        until: notice.signal,
        ...(findAccountOf(work) && {
          action: { label: `Go to ${nameOfOwner(work)}`, onClick: () => void returnTo(work) },
        }),
      });
    }
  });
  const followAsked = useEffectEvent(async () => {
    try {
      const { work } = await api.takeAskedReturn();
      if (work) await returnTo(work);
    } catch (error) {
      console.warn('[connections] Could not lead back to an account:', error);
    }
  });
  useEffect(() => {
    void tell();
    void followAsked();
    const ends = [api.onLeftWorkChanged(() => void tell()), api.onReturnAsked(() => void followAsked())];
    return () => {
      for (const end of ends) end();
    };
  }, []);
  return null;
}

const nameOf = ({ endpoint, profileName }: LeftWork) => JSON.stringify([endpoint, profileName]);
