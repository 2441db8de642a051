/*
 * Runs the notice list and the toast host in a browser page against a faked api. The answers come
 * from variables that a test reassigns, and a captured callback plays the main process announcing
 * a change. Sign-ins end in one mock, whose recorded names show which account was returned to. The
 * store and the mock outlive a test, so both are reset before each.
 */
import type { HalfDoneWork, LeftWork } from '@corvane/bridge/connections/leftWork.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, inWindow, savedAccount } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { LeftWorkHost } from './LeftWorkHost.tsx';
import { LeftWorkNotice } from './LeftWorkNotice.tsx';
import { leftWorkStore } from './leftWorkStore.ts';

const uploads: LeftWork = { profileName: 'work', endpoint: 'aws', counts: { uploads: 31 } };
/**
 * Holds two kinds of work, so that a notice asked for uploads alone has something to leave out.
 */
const folders: LeftWork = {
  profileName: 'lab',
  endpoint: 'https://lab.test',
  counts: { uploads: 1, syncedFolders: 2 },
};
const back = page.getByRole('button', { name: 'Go to “work”' });

let works: LeftWork[];
let halfDone: HalfDoneWork | null;
/**
 * Set once LeftWorkHost subscribes in its effect, so a test must render the host before calling
 * it.
 */
let tellChange: (works: LeftWork[]) => void;
const signIn = vi.fn(async (_: string) => ({ success: true as const, buckets: ['photos'] }));

beforeEach(() => {
  works = [uploads, folders];
  halfDone = null;
  // Forgets the recorded calls but keeps the implementation, so that each test sees just its own
  // sign-ins.
  signIn.mockClear();
  leftWorkStore.setState({ works: [] });
  savedAccountsStore.setState({
    accounts: [savedAccount('work'), savedAccount('home'), savedAccount('lab')],
    activeAccountId: 'home',
  });
  answerApi({
    // Reads the variable at the time of the call, so reassigning it changes the next answer.
    listLeftWork: async () => ({ works }),
    findHalfDoneWork: async () => ({ halfDone }),
    takeAskedReturn: async () => ({ work: null }),
    onLeftWorkChanged: (callback) => {
      tellChange = callback;
      return () => {};
    },
    getAwsSessionStatus: async () => ({ success: true, session: null }),
    secureStoreActivateAccount: signIn,
  });
});

test('a notice tells of its kinds only, and leads back where the account is still saved', async () => {
  await render(inWindow(<LeftWorkNotice kinds={['uploads']} />));
  const notice = page.getByRole('list', { name: 'Waiting in other accounts' });
  await expect.element(notice.getByText('31 uploads of “work” wait until you are back there.')).toBeVisible();
  // Another server may have an account of the same name.
  await expect.element(notice.getByText('1 upload of “lab” waits until you are back there.')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Go to “lab”' })).not.toBeInTheDocument();
  await back.click();
  // With halfDone null no question comes between, and one click reaches the sign-in.
  await expect.poll(() => signIn.mock.calls).toEqual([['work']]);
});

test('the user hears once what waits in an account, and anew after having been there', async () => {
  works = [uploads];
  await render(inWindow(<LeftWorkHost />));
  await expect.element(page.getByText('31 uploads of “work” wait until you are back there.')).toBeVisible();
  const change = (next: LeftWork[]) => {
    works = next;
    tellChange(works);
  };
  // The owner is the same and only the count differs, 30 for 31, so the host finds it among those
  // already told and pushes nothing.
  change([{ ...uploads, counts: { uploads: 30 } }]);
  // Waits until the new count is in the store; otherwise the absence checked next could merely
  // mean that nothing had been read yet.
  await expect.poll(() => leftWorkStore.getState().works[0]?.counts.uploads).toBe(30);
  expect(page.getByText(/^30 uploads/).query()).toBeNull();
  // An empty list makes the host drop this owner, which is what lets the 29 uploads below be told
  // as new.
  change([]);
  // The host asks for the list only after an await, so without this wait its read could already
  // find the 29 and never see the empty list.
  await expect.poll(() => leftWorkStore.getState().works).toEqual([]);
  change([{ ...uploads, counts: { uploads: 29 } }]);
  await expect.element(page.getByText(/^29 uploads/)).toBeVisible();
});

test('what the user was told leaves the screen as soon as it has gone on', async () => {
  works = [uploads];
  await render(inWindow(<LeftWorkHost />));
  const notice = page.getByRole('status').filter({ hasText: '31 uploads of “work” wait' });
  await expect.element(notice).toBeVisible();
  // No time passes in which it would leave by itself.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  try {
    works = [];
    tellChange(works);
    // The host aborts the signal that it gave the toast, and the toast begins to leave although
    // its ten seconds are not over.
    await expect.element(notice).toHaveAttribute('data-leaving');
  } finally {
    // Real timers must come back even when the expectation fails, or later tests would inherit the
    // frozen ones.
    vi.useRealTimers();
  }
});

test('whoever would leave something half done is asked first, and may stay', async () => {
  halfDone = { phrases: ['folder moves'], outcomes: ['A folder move stops halfway.'] };
  await render(
    inWindow(
      <>
        <LeftWorkNotice kinds={['uploads']} />
        <QuestionHost />
      </>,
    ),
  );
  await back.click();
  const question = page.getByRole('alertdialog', { name: 'Go to another account now?' });
  // The first sentence is joined from the phrases, and the outcomes follow it as they are.
  await expect
    .element(question.getByText('There are active folder moves. A folder move stops halfway.'))
    .toBeVisible();
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(question).not.toBeInTheDocument();
  expect(signIn).not.toHaveBeenCalled();
  // A refusal is not remembered: the same button asks again.
  await back.click();
  await question.getByRole('button', { name: 'Switch anyway' }).click();
  await expect.poll(() => signIn.mock.calls).toEqual([['work']]);
});
