/*
 * Renders the object browser in a real browser page and drives it by mouse and keyboard, with the
 * answers of the backend replaced through answerApi. The bucket's content is the shared keys
 * array. The listing made from it writes the requests it gets into asked, and path mirrors the
 * folder that is open. The setup before each test fills these variables and resets the stores, so
 * a test may reassign keys in the middle to play a change on the server. Since the page reacts
 * asynchronously, a test waits for a visible result before it reads rows, path or asked directly.
 */
import type { ListObjectsRequest, ObjectListing } from '@corvane/bridge/objects/browsing.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { StrictMode, useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { authMethodStore, credentialsStore, regionStore } from '../connections/index.ts';
import { BillableOperationProvider } from '../cost/index.ts';
import { answerApi, expectAccessible } from '../testing/index.ts';
import { tools } from '../tools.ts';
import { ToastProvider } from '../ui/index.ts';
import {
  browsePreferencesStore,
  inspectorStore,
  subscribeWindowEvent,
  ToolsContext,
} from '../window/index.ts';
import { listingOf } from './browser/fakeBucket.ts';
import { BucketObjectsList, type BucketObjectsListProps, refreshBucketList } from './index.ts';

let asked: ListObjectsRequest[];
/**
 * The listing reads this through a function, so a reassigned array shows up in the next answer
 * without a new answerApi call.
 */
let keys: string[];
let goTo: (path: string) => void;
/**
 * Holds the value of the latest render of Browser, so it must be polled or read after the page has
 * changed.
 */
let path: string;

/** The browser as the window shows it. */
function Browser(props: Partial<BucketObjectsListProps>) {
  // Assigns the state and its setter to the module variables during render, which lets a test read
  // the open folder without looking into the component. The props spread after currentPath can
  // still override what is set here.
  [path, goTo] = useState('');
  return (
    <div style={{ height: 600 }}>
      <BucketObjectsList
        selectedBucket="photos"
        currentPath={path}
        requestedTool={undefined}
        onToolOpened={() => {}}
        onCurrentPathChange={goTo}
        {...props}
      />
    </div>
  );
}

/**
 * Listings stay fresh for 300,000 ms, five minutes. Going back to a known folder therefore sends
 * no request by itself, and the tests that count requests depend on that.
 */
const createClient = () => new QueryClient({ defaultOptions: { queries: { staleTime: 300_000 } } });

/**
 * Without a client argument a call gets a new one with an empty cache. A test that rerenders has
 * to pass the same client again, or the listings already read would be lost.
 */
function browser(props: Partial<BucketObjectsListProps> = {}, client = createClient()) {
  return (
    <StrictMode>
      <QueryClientProvider client={client}>
        <ToastProvider>
          <BillableOperationProvider currentRegion={() => 'eu-west-1'}>
            <ToolsContext value={tools}>
              <Browser {...props} />
            </ToolsContext>
          </BillableOperationProvider>
        </ToastProvider>
      </QueryClientProvider>
    </StrictMode>
  );
}

/**
 * The name is anchored at both ends and escaped, so the dot of "b2.txt" is taken literally and
 * "1.jpg" cannot match a longer name that contains it. The word in the middle is the kind, as in
 * "Open object readme.md".
 */
const row = (name: string) =>
  page.getByRole('row', { name: new RegExp(`^Open \\w+ ${RegExp.escape(name)}$`) });
/**
 * Gives the names of the rows that are in the DOM, in their order there, which for a long list is
 * a fraction of what is loaded. Exactly one space is removed after the kind, so a key that begins
 * with a space keeps it.
 */
const rows = () =>
  [...document.querySelectorAll('tr[data-row-index]')].map(
    (element) => element.ariaLabel?.replace(/^Open \w+ /, '') ?? '',
  );
/**
 * The match is exact because a plain one also accepts buttons whose name merely contains the text.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const press = (keysPressed: string) => userEvent.keyboard(keysPressed);

beforeEach(() => {
  // Has to come before the listing is made, since that keeps a reference to this very array.
  asked = [];
  // At the root these six keys make five rows: the folders 2025/ and 2026/ and three files.
  // "b10.txt" stands before "b2.txt" because the server's order compares characters, not numbers.
  keys = ['2025/1.jpg', '2025/july/ 2 .jpg', '2026/3.jpg', 'b10.txt', 'b2.txt', 'readme.md'];
  answerApi({ listObjectsForBucket: listingOf(() => keys, asked) });
  // Starts from the initial state because setState merges, and fields set by an earlier test would
  // otherwise remain.
  credentialsStore.setState({
    ...credentialsStore.getInitialState(),
    accessKeyId: 'AKIA1',
    buckets: ['photos'],
  });
  regionStore.setState({ region: 'eu-west-1' });
  // An empty map forgets the view chosen for a bucket, so a test that switched to the gallery does
  // not change the next one.
  browsePreferencesStore.setState({ listMode: 'continuous', viewModeByBucket: {} });
  inspectorStore.setState({ open: false, selectedObjectKey: undefined });
});

test('without a bucket it says why, and what to do', async () => {
  credentialsStore.setState(credentialsStore.getInitialState());
  await render(browser({ selectedBucket: undefined }));
  const title = page.getByRole('heading');
  await expect.element(title).toHaveTextContent('Not signed in');
  const opened = vi.fn();
  const end = subscribeWindowEvent('mirelo:open-compatible-connection', opened);
  await button('Connect to S3-compatible storage').click();
  // Unsubscribes before the expectation, so that a failing one leaves no listener behind.
  end();
  expect(opened).toHaveBeenCalledOnce();
  // With SSO chosen but no credentials yet the heading goes away, which fits the loading case,
  // where NoBucket renders nothing.
  authMethodStore.getState().setAuthMethod('sso');
  await expect.element(title).not.toBeInTheDocument();
  authMethodStore.getState().clearAuth();

  credentialsStore.setState({ accessKeyId: 'AKIA1', buckets: [] });
  await expect.element(title).toHaveTextContent('No buckets yet');
  // Drops the empty bucket list of the previous step first. The next setState merges and would
  // otherwise keep it, and the page would go on saying that there are no buckets.
  credentialsStore.setState(credentialsStore.getInitialState());
  credentialsStore.setState({ accessKeyId: 'SSO_MANAGED' });
  answerApi({ refreshBuckets: async () => ({ success: false, error: 'The network is down.' }) });
  await refreshBucketList();
  await expect.element(title).toHaveTextContent('The buckets could not be listed');
  await expect.element(page.getByText('The network is down.')).toBeVisible();
  // Buckets that are known win over the failed refresh: the error gives way to the request to
  // select one.
  credentialsStore.setState({ buckets: ['photos'] });
  await expect.element(title).toHaveTextContent('Select a bucket');
});

test('the mouse walks the folders, and a double click opens one of them once', async () => {
  await render(browser());
  await expect.poll(rows).toEqual(['2025/', '2026/', 'b10.txt', 'b2.txt', 'readme.md']);
  await expectAccessible();
  // The first click opens 2025/, and july/ then takes the first row, where 2025/ has been. The
  // second click lands there, yet path has to stay "2025/".
  await row('2025/').dblClick();
  await expect.poll(rows).toEqual(['july/', '1.jpg']);
  expect(path).toBe('2025/');
  await row('july/').click();
  await expect.poll(rows).toEqual([' 2 .jpg']);
  // From "2025/july/" the first button leads to "2025/". The second, named after the root, leads
  // to the empty path.
  await button('Up to 2025').click();
  await button('Up to bucket root').click();
  await expect.poll(rows).toHaveLength(5);
  // The folder that the second click of the double click hit was not opened.
  expect(new Set(asked.map(({ prefix }) => prefix))).toEqual(new Set([undefined, '2025/', '2025/july/']));
});

test('the Region is that of the open bucket, also when its objects are still known', async () => {
  // Wraps the usual listing, so the requests are still recorded while the answer also carries a
  // Region that depends on the bucket.
  const list = listingOf(() => keys, asked);
  answerApi({
    listObjectsForBucket: async (request) => ({
      ...(await list(request)),
      region: request.bucketName === 'far' ? 'us-west-2' : 'eu-west-1',
    }),
  });
  // Shared by the rerenders below, so the second visits to "photos" and "far" find their listing
  // in the cache.
  const client = createClient();
  const view = await render(browser({}, client));
  for (const [selectedBucket, region] of [
    ['far', 'us-west-2'],
    ['photos', 'eu-west-1'],
    ['far', 'us-west-2'],
  ]) {
    await view.rerender(browser({ selectedBucket }, client));
    await expect.poll(() => regionStore.getState().region).toBe(region);
  }
  // The mouse may still rest where a folder shows up, which is then read ahead.
  const opened = asked.filter(({ prefix }) => !prefix);
  // There are four views of a bucket but two requests for a root. The last two changes of the
  // Region must therefore come from cached listings.
  expect(opened.map(({ bucketName }) => bucketName)).toEqual(['photos', 'far']);
});

test('the keyboard walks, opens and checks, and is never lost', async () => {
  await render(browser());
  await expect.poll(rows).toHaveLength(5);
  row('2025/').element().focus();
  // Down goes to 2026/, Up returns to 2025/, and the second Up has nowhere to go and stays. Enter
  // then opens 2025/, and the focus must move to its first row.
  await press('{ArrowDown}{ArrowUp}{ArrowUp}{Enter}');
  await expect.element(row('july/')).toHaveFocus();
  await press('{End}');
  await expect.element(row('1.jpg')).toHaveFocus();
  // Home returns from 1.jpg to july/, and Enter opens it. Its one key starts with a space, which
  // rows() keeps but the lookup by role is written without.
  await press('{Home}{Enter}');
  await expect.element(row('2 .jpg')).toHaveFocus();

  button('Up to 2025').element().focus();
  // The first Enter leads to "2025/" and the second, without focusing again, to the root. So the
  // focus has to stay on the button while its name changes.
  await press('{Enter}{Enter}');
  await expect.poll(() => path).toBe('');
  // The button is not there any more.
  await expect.element(row('2025/')).toHaveFocus();

  // Starting at 2025/, two steps down reach b10.txt. Two more with Shift add b2.txt and readme.md,
  // which makes three.
  await press('{ArrowDown}{ArrowDown}{Shift>}{ArrowDown}{ArrowDown}{/Shift}');
  await expect.element(page.getByText('3 items selected')).toBeVisible();
  keys = keys.filter((key) => key !== 'readme.md');
  // A click sent by script does not move the focus as a real one would. It stays on readme.md, the
  // row that is about to vanish, and must then pass to b2.txt.
  (button('Refresh objects').element() as HTMLElement).click();
  await expect.element(row('b2.txt')).toHaveFocus();
  await expect.element(page.getByText('2 items selected')).toBeVisible();
});

test.each(['list', 'gallery'] as const)(
  'in the %s, a click with Ctrl or Shift checks as the boxes do, and opens nothing',
  async (viewMode) => {
    browsePreferencesStore.getState().setViewMode('photos', viewMode);
    await render(
      <>
        <p className="select-text">Text that was marked</p>
        {browser()}
      </>,
    );
    // Looks for the label instead of the role, because an entry is a row in the list and a group
    // in the gallery.
    const item = (name: string) => page.getByLabelText(new RegExp(`^Open \\w+ ${RegExp.escape(name)}$`));
    // Takes the third word of a label such as "Open object b2.txt", which is enough here because
    // none of the names expected below contains a space.
    const checked = () =>
      [...document.querySelectorAll('[data-row-index][data-selected]')].map(
        ({ ariaLabel }) => ariaLabel?.split(' ')[2],
      );
    // Besides checking 2026/, this makes it the start of the range that the next click with Shift
    // selects.
    await item('2026/').click({ modifiers: ['Control'] });
    expect(checked()).toEqual(['2026/']);
    // A triple click marks the paragraph. A click with Shift would normally extend such a marking
    // across the page, so the test expects an empty text selection afterwards.
    await page.getByText('Text that was marked').click({ clickCount: 3 });
    await item('readme.md').click({ modifiers: ['Shift'] });
    expect(checked()).toEqual(['2026/', 'b10.txt', 'b2.txt', 'readme.md']);
    expect(getSelection()?.toString()).toBe('');
    // The double click counts as one toggle: b2.txt goes off and becomes the start of the next
    // range. The box of 2025/, clicked with Shift, then checks everything from there up to 2025/,
    // b2.txt included.
    await item('b2.txt').dblClick({ modifiers: ['Control'] });
    await item('2025/').hover();
    await page.getByRole('checkbox', { name: 'Select 2025/' }).click({ modifiers: ['Shift'] });
    expect(checked()).toEqual(['2025/', '2026/', 'b10.txt', 'b2.txt', 'readme.md']);
    // If both clicks toggled, 2025/ would end up checked again. It goes off and stays off, so one
    // of them counts.
    await item('2025/').dblClick({ modifiers: ['Meta'] });
    expect(checked()).toEqual(['2026/', 'b10.txt', 'b2.txt', 'readme.md']);
    expect([path, page.getByRole('dialog').query()]).toEqual(['', null]);
  },
);

test('Ctrl+A checks what is shown, wherever the keyboard is, unless it is for something else; Escape ends it', async () => {
  await render(browser());
  await expect.poll(rows).toHaveLength(5);
  const selection = page.getByRole('region', { name: 'Selected object actions' });
  const filter = page.getByRole('searchbox', { name: 'Filter objects' });
  await filter.fill('*.txt');
  await expect.poll(rows).toHaveLength(2);
  // The focus is in the filter field, so the keys mark its text and no object gets checked.
  await press('{Control>}a{/Control}');
  expect(getSelection()?.toString()).toBe('*.txt');
  await expect.element(selection).not.toBeInTheDocument();

  // With the focus on no field the same keys mean the list. Two rows pass the filter, so two
  // objects are checked, not five.
  (document.activeElement as HTMLElement).blur();
  await press('{Control>}a{/Control}');
  await expect.element(selection).toHaveTextContent('2 items selected');
  await press('{Escape}');
  await expect.element(selection).not.toBeInTheDocument();
  // On a Greek layout the A key yields "α", so the shortcut has to go by the position of the key,
  // its code. The event bubbles to reach listeners above the body.
  const greek = { key: 'α', code: 'KeyA', ctrlKey: true, bubbles: true };
  document.body.dispatchEvent(new KeyboardEvent('keydown', greek));
  await expect.element(selection).toHaveTextContent('2 items selected');
  await press('{Escape}');
  await filter.fill('');
  await button('Gallery').click();
  const card = page.getByRole('group', { name: 'Open object readme.md' });
  card.element().focus();
  // The Command key of a Mac works like Ctrl. With the filter cleared this takes in the five
  // entries, and the focus stays on the card.
  await press('{Meta>}a{/Meta}');
  await expect.element(selection).toHaveTextContent('5 items selected');
  await expect.element(card).toHaveFocus();

  // A menu or dialog has the keys for itself.
  await card.click({ button: 'right' });
  await expect.element(page.getByRole('menu')).toBeVisible();
  await press('{Escape}');
  // Waits until the menu is gone, so the second Escape is one that the selection gets. The first
  // closes the menu and leaves the five checked.
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  await expect.element(selection).toHaveTextContent('5 items selected');
  await press('{Escape}');
  await expect.element(selection).not.toBeInTheDocument();
  await button('New folder').click();
  await expect.element(button('Cancel')).toBeVisible();
  // Takes the focus out of the dialog, so that an open dialog alone has to keep Ctrl+A from
  // reaching the list. Had it checked anything, the selection would be visible once Escape has
  // closed the dialog.
  (document.activeElement as HTMLElement).blur();
  await press('{Control>}a{/Control}{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(selection).not.toBeInTheDocument();
});

test('the list is sorted, filtered and checked as far as it is loaded', async () => {
  await render(browser());
  await expect.poll(rows).toHaveLength(5);
  await button('Name').click();
  // Sorting by name compares numbers as numbers, which puts b2.txt before b10.txt, and keeps the
  // folders on top.
  expect(rows()).toEqual(['2025/', '2026/', 'b2.txt', 'b10.txt', 'readme.md']);
  await expect
    .element(page.getByRole('columnheader', { name: 'Name' }))
    .toHaveAttribute('aria-sort', 'ascending');

  await page.getByRole('checkbox', { name: 'Select b2.txt' }).click();
  // The range follows the order on screen: b2.txt, b10.txt and readme.md are three. In the
  // server's order b10.txt stands before b2.txt, and the range would hold two.
  await page.getByRole('checkbox', { name: 'Select readme.md' }).click({ modifiers: ['Shift'] });
  await expect.element(page.getByText('3 items selected')).toBeVisible();
  const filter = page.getByRole('searchbox', { name: 'Filter objects' });
  await filter.fill('b10');
  await expect.poll(rows).toEqual(['b10.txt']);
  // What the filter hides stays checked until all of the rest is.
  await expect.element(page.getByText('3 items selected')).toBeVisible();
  const all = page.getByRole('checkbox', { name: 'Select all loaded objects' });
  // The one visible row, b10.txt, is checked, and that is enough for this box to count as checked.
  await expect.element(all).toBeChecked();
  // Unchecking here ends the whole selection, also for b2.txt and readme.md, which the filter
  // hides.
  await all.click();
  await expect.element(page.getByText('items selected')).not.toBeInTheDocument();

  await filter.fill('nothing like it');
  await expect.element(page.getByRole('heading', { name: 'No matches' })).toBeVisible();
  await button('Clear filter').click();
  await expect.poll(rows).toHaveLength(5);
});

test('a long folder loads as it is scrolled, and all of it when that is wanted', async () => {
  // The numbers are padded to four digits so that the order of the text is that of the numbers,
  // from "0000" to "3499".
  keys = Array.from({ length: 3_500 }, (_, index) => `${index}`.padStart(4, '0'));
  await render(browser());
  await expect.element(page.getByText('1,000 objects loaded · more available')).toBeVisible();
  // A thousand objects are loaded, but the DOM holds just the rows near the visible part.
  expect(rows().length).toBeLessThan(60);
  // The element that scrolls is the nearest one around the table with a tabindex. Moving it to its
  // end asks for the next page.
  const box = page.getByRole('table').element().closest<HTMLElement>('[tabindex]')!;
  box.scrollTop = box.scrollHeight;
  await expect.element(page.getByText('2,000 objects loaded · more available')).toBeVisible();
  expect(asked).toHaveLength(2);

  await button('Load all…').click();
  await expect.element(page.getByRole('group', { name: 'Load all objects' })).toBeVisible();
  await button('Load up to 100,000').click();
  await expect.element(page.getByText('3,500 objects loaded · end of folder')).toBeVisible();
  // The pages hold 1,000 objects. Two were read before, so the rest takes one of 1,000 and one of
  // 500.
  expect(asked).toHaveLength(4);
  // Any rendered row will do as a start. End must reach "3499" and focus it, even if that row was
  // not in the DOM before.
  row(rows()[20]!).element().focus();
  await press('{End}');
  await expect.element(row('3499')).toHaveFocus();
});

test('a long folder that has changed is read from its beginning only, though it was pointed at first', async () => {
  keys = Array.from({ length: 2_500 }, (_, index) => `a/${1_000 + index}`);
  const client = createClient();
  await render(browser({}, client));
  await row('a/').click();
  await expect.element(page.getByText('1,000 objects loaded · more available')).toBeVisible();
  await button('Load more').click();
  await expect.element(page.getByText('2,000 objects loaded · more available')).toBeVisible();
  await button('Up to bucket root').click();
  await expect.poll(rows).toEqual(['a/']);

  // Marks the listings of the bucket as out of date without reading them again, so the next
  // request comes from opening the folder.
  await client.invalidateQueries({ queryKey: ['bucketObjects', 'photos'], refetchType: 'none' });
  // Empties the array in place, because the listing holds on to it and would not see a new one.
  asked.length = 0;
  await row('a/').click();
  await expect.element(page.getByText('1,000 objects loaded · more available')).toBeVisible();
  // Waits until nothing is being fetched, so that a late second request would be counted too.
  await expect.poll(() => client.isFetching()).toBe(0);
  // An infinite query normally reads again as many pages as it holds, which would be two here. One
  // request and 1,000 objects show that it began anew.
  expect(asked).toHaveLength(1);
});

test('loading more waits for a refresh, whose news stay', async () => {
  keys = Array.from({ length: 1_500 }, (_, index) => `${1_000 + index}`);
  await render(browser());
  await expect.element(page.getByText('1,000 objects loaded · more available')).toBeVisible();
  // The new key sorts before the others and so belongs to the first page, which the refresh reads
  // again.
  keys = ['0 new', ...keys];
  const list = listingOf(() => keys, asked);
  const refreshed = Promise.withResolvers<void>();
  answerApi({
    async listObjectsForBucket(request) {
      // Requests without a token, those for the first page, are held until the promise is
      // resolved. Later pages are answered at once, so loading more could overtake the refresh if
      // it did not wait.
      if (!request.continuationToken) await refreshed.promise;
      return await list(request);
    },
  });
  await button('Refresh objects').click();
  await button('Load more').click();
  refreshed.resolve();
  // The 1,500 old keys and the new one make 1,501. Had the second page been joined to the old
  // first page, "0 new" would be missing.
  await expect.element(page.getByText('1,501 objects loaded · end of folder')).toBeVisible();
  expect(rows()[0]).toBe('0 new');
});

test('a file can be transferred from its row, and a card leaves that to its menu', async () => {
  await render(browser());
  await row('readme.md').hover();
  // A locator is looked up afresh whenever it is used, so the same one serves below to show that
  // the card has no such button.
  const transfer = button('Transfer readme.md to another bucket or profile');
  await transfer.click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('1 selected object');
  await press('{Escape}');
  await button('Gallery').click();
  await page.getByRole('group', { name: 'Open object readme.md' }).hover();
  // Waits for the card's own button first. Without that, the absence checked next could hold
  // simply because nothing had appeared yet.
  await expect.element(button('Download readme.md')).toBeVisible();
  await expect.element(transfer).not.toBeInTheDocument();
});

test.each(['continuous', 'paged'] as const)(
  'a result of the search is selected and in sight, however long its folder is: %s',
  async (listMode) => {
    browsePreferencesStore.setState({ listMode });
    const key = 'a/3400';
    // "a/3400" has 2,400 keys before it in its folder, so it lies in the third thousand and the
    // first page does not contain it. The key "1" leaves the root with something besides the
    // folder.
    keys = ['1', ...Array.from({ length: 2_500 }, (_, index) => `a/${1_000 + index}`)];
    const results = [{ key, size: 1, lastModified: '', isFolder: false }];
    const found = { success: true, results, truncated: false, listRequests: 1, scannedObjects: 1 };
    answerApi({ searchInBucket: async () => found as never });
    await render(browser());
    await button('Search in bucket').click();
    await page.getByRole('combobox', { name: 'Search objects in bucket' }).fill('3400');
    await page.getByRole('option').click();
    await expect.element(page.getByRole('dialog', { name: 'Preview' })).toBeVisible();
    // Closes the preview that the result has opened. The object has to stay selected in the list
    // behind it.
    await press('{Escape}');
    await expect.element(page.getByRole('checkbox', { name: 'Select 3400' })).toBeChecked();
    // Being rendered is not enough: nine tenths of the row must be visible, so the list has to
    // have scrolled to it.
    await expect.element(row('3400')).toBeInViewport({ ratio: 0.9 });
    await expect.element(page.getByText('1 item selected')).toBeVisible();
  },
);

test('a renamed object is selected and in sight where its new name stands', async () => {
  keys = Array.from({ length: 200 }, (_, index) => `${1_000 + index}`);
  answerApi({
    async renameObject({ sourceKey, destinationKey }) {
      // Changes the bucket as the rename would, so the next listing has the new key in its place.
      // "1150 b" comes between "1150" and "1151", about 150 rows below where "1003" was.
      keys = [...keys.filter((key) => key !== sourceKey), destinationKey].sort();
      return { success: true, newKey: destinationKey };
    },
  });
  await render(browser());
  await row('1003').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Rename' }).click();
  await page.getByRole('textbox', { name: 'New name' }).fill('1150 b');
  await press('{Enter}');
  // The rename does not start before the estimated charges are acknowledged, so the test has to
  // pass that step as well.
  await page.getByRole('checkbox', { name: 'Acknowledge estimated AWS charges' }).click();
  await button('Continue with operation').click();
  await expect.element(page.getByRole('checkbox', { name: 'Select 1150 b' })).toBeChecked();
  await expect.element(row('1150 b')).toBeInViewport({ ratio: 0.9 });
});

test('the paged list turns its pages, and begins again in another folder', async () => {
  browsePreferencesStore.setState({ listMode: 'paged' });
  // There are 221 entries in pages of 100, and the folder a/ counts as one. Page 1 therefore ends
  // with 1098, page 2 begins with 1099, and page 3 holds the last 21.
  keys = ['a/b', ...Array.from({ length: 220 }, (_, index) => `${1_000 + index}`)];
  await render(browser());
  await expect.element(page.getByText('Page 1 (more available)')).toBeVisible();
  // The next page is read before it is turned to.
  await expect.poll(() => asked.map(({ continuationToken }) => continuationToken)).toContain('100');
  await button('Next').click();
  await expect.element(page.getByText('Page 2 (more available)')).toBeVisible();
  expect(rows()[0]).toBe('1099');
  await button('Next').click();
  await expect.element(page.getByText('Page 3')).toBeVisible();
  // The third page is the last, so there is nothing to turn to.
  await expect.element(button('Next')).toBeDisabled();
  await button('Previous').click();
  await button('Previous').click();
  await expect.element(button('Previous')).toBeDisabled();
  expect(rows()[0]).toBe('a/');
});

test('an empty page leads on to the next one, and back when it was the last', async () => {
  keys = Array.from({ length: 101 }, (_, index) => `${1_000 + index}`);
  const list = listingOf(() => keys);
  answerApi({
    // The request without a token gets an empty page that claims to have a successor. Its token
    // "0" then leads to the real beginning of the list.
    listObjectsForBucket: async (request) =>
      request.continuationToken
        ? list(request)
        : { success: true, objects: [], isTruncated: true, nextContinuationToken: '0' },
  });
  await render(browser());
  await expect.element(page.getByText('101 objects loaded · end of folder')).toBeVisible();
  await button('Pages').click();
  await expect.element(page.getByText('Page 1 (more available)')).toBeVisible();
  await button('Next').click();
  // Page 2 holds what is left after the first 100 keys, which is the single key 1100.
  await expect.poll(rows).toEqual(['1100']);
  // Removes the one key of the open page. After the refresh page 2 is empty with nothing behind
  // it, so the browser has to return to the page that begins with 1000.
  keys.pop();
  await button('Refresh objects').click();
  await expect.poll(() => rows()[0]).toBe('1000');
});

test.each(['continuous', 'paged'] as const)(
  'empty pages lead on until the server is given up: %s',
  async (listMode) => {
    browsePreferencesStore.setState({ listMode });
    let pages = 0;
    answerApi({
      // The first request has no token and counts as 0. Tokens 0 to 19 give twenty empty pages and
      // "20" fails, which makes 21 requests before the repeated one.
      async listObjectsForBucket({ continuationToken = '0' }) {
        pages += 1;
        return continuationToken === '20'
          ? { success: false, error: 'The listing does not end.', code: 'InvalidResponse', objects: [] }
          : {
              success: true,
              objects: [],
              isTruncated: true,
              nextContinuationToken: `${Number(continuationToken) + 1}`,
            };
      },
    });
    await render(browser());
    await expect.element(page.getByRole('alert')).toHaveTextContent('The listing does not end.');
    // The last page was tried twice.
    expect(pages).toBe(22);
    await expect.element(button('Try again')).toBeEnabled();
  },
);

test('a refused folder says so, explains it from the words of the server, and leads on', async () => {
  // This is the wording shown to the user. What the server itself said travels separately in
  // denial, and the explanation has to be asked for with that.
  const denied = 'Access denied. You do not have permission to list objects in this bucket.';
  const refusal = { success: false as const, error: denied, code: 'AccessDenied', objects: [] };
  const list = listingOf(() => keys, asked);
  const diagnoseS3Access = vi.fn(async () => ({
    success: false as const,
    error: 'No credentials available',
  }));
  answerApi({
    // Refuses a single folder, so the root can still be listed when the test goes back to it.
    listObjectsForBucket: (request) =>
      request.prefix === '2025/'
        ? Promise.resolve({ ...refusal, denial: 'Access Denied by a policy' })
        : list(request),
    diagnoseS3Access,
  });
  await render(browser());
  await row('2025/').click();
  await expect.element(page.getByText(denied)).toBeVisible();
  await expectAccessible();
  await button('Explain this denial').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('No credentials available');
  // The folder's prefix serves as the key, and errorMessage is the server's text instead of the
  // sentence on the page.
  expect(diagnoseS3Access).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    key: '2025/',
    operation: 'list objects',
    errorMessage: 'Access Denied by a policy',
  });
  await userEvent.keyboard('{Escape}');
  // Escape closes the explanation, and the focus returns to the button that opened it.
  await expect.element(button('Explain this denial')).toHaveFocus();
  await page.getByRole('alert').getByRole('button', { name: 'Up to bucket root' }).click();
  await expect.poll(rows).toHaveLength(5);
});

test('a list that cannot be refreshed stays while that may pass, and goes with the right to it', async () => {
  const failure: Extract<ObjectListing, { success: false }> = {
    success: false,
    objects: [],
    error: 'socket hang up',
    code: 'ECONNRESET',
  };
  await render(browser());
  await expect.poll(rows).toHaveLength(5);
  await page.getByRole('checkbox', { name: 'Select b2.txt' }).click();
  // A broken connection may pass, so the five rows stay and a message tells that they could not be
  // refreshed.
  answerApi({ listObjectsForBucket: async () => failure });
  await button('Refresh objects').click();
  await expect.element(page.getByText('It could not be refreshed: AWS cannot be reached.')).toBeVisible();
  expect(rows()).toHaveLength(5);

  // An expired token is different: the rows and the selection both have to go, although the
  // listing was shown a moment before.
  answerApi({ listObjectsForBucket: async () => ({ ...failure, code: 'ExpiredToken' }) });
  await button('Try again').click();
  await expect.element(page.getByRole('button', { name: 'Sign in again' })).toBeVisible();
  expect(rows()).toHaveLength(0);
  await expect.element(page.getByText('1 item selected')).not.toBeInTheDocument();
  // The listing works again, and trying once more is enough to bring the rows back.
  answerApi({ listObjectsForBucket: listingOf(() => keys) });
  await button('Try again').click();
  await expect.poll(rows).toHaveLength(5);
});

test('a requested tool runs once, and says what it lacks', async () => {
  const onToolOpened = vi.fn();
  // The nonce tells one request from the next, so the same tool can be asked for again, as
  // selection-all is with 1 and 3.
  const request = (tool: string, nonce: number) => ({ requestedTool: { tool, nonce }, onToolOpened });
  const client = createClient();
  const screen = await render(browser(request('selection-all', 1), client));
  await expect.poll(rows).toHaveLength(5);
  await screen.rerender(browser(request('object-delete', 2), client));
  // The tool has no object to act on, so it opens the Inspector and says where to choose one.
  await expect.element(page.getByText('Open the Inspector and click an object')).toBeVisible();
  expect(inspectorStore.getState().open).toBe(true);
  await screen.rerender(browser(request('selection-all', 3), client));
  await expect.element(page.getByText('5 items selected')).toBeVisible();
  await screen.rerender(browser(request('load-all-objects', 4), client));
  await expect.element(page.getByText('All 5 objects in this folder are already loaded.')).toBeVisible();
  const restore = ['glacier-status', 'photos', 'readme.md'];
  // Puts a restore status into the cache by hand, to show that refreshing the objects also marks
  // such a status as out of date.
  client.setQueryData(restore, {});
  await screen.rerender(browser(request('refresh-objects', 5), client));
  await expect.poll(() => client.getQueryState(restore)?.isInvalidated).toBe(true);
  // Five nonces make five calls, even though StrictMode runs effects twice on mounting in
  // development.
  expect(onToolOpened).toHaveBeenCalledTimes(5);
});

test('a tool that chooses from a folder waits for its list, and takes none that failed for an empty one', async () => {
  // Stays open until the test resolves it, which holds the browser in its loading state for as
  // long as needed.
  const listing = Promise.withResolvers<ObjectListing>();
  const onToolOpened = vi.fn();
  answerApi({ listObjectsForBucket: () => listing.promise });
  // Uses client before its declaration, which works because the function is not called until
  // client has its value.
  const requested = (nonce: number) =>
    browser({ requestedTool: { tool: 'glacier-restore', nonce }, onToolOpened }, client);
  const client = createClient();
  const screen = await render(requested(1));
  // GLACIER_IR can be read immediately and needs no restore, so the dialog is expected to offer
  // b.mov and d.mov and to leave out c.mov.
  const classes = { 'b.mov': 'DEEP_ARCHIVE', 'c.mov': 'GLACIER_IR', 'd.mov': 'GLACIER' };
  await expect.element(page.getByLabelText('Loading bucket objects')).toBeInTheDocument();
  // The tool must not count as opened while its list is still loading, or the request would be
  // used up with nothing to choose from.
  expect(onToolOpened).not.toHaveBeenCalled();
  const objects = Object.entries(classes).map(([key, storageClass]) => ({
    key,
    isFolder: false,
    size: 1,
    lastModified: new Date(),
    storageClass,
  }));
  listing.resolve({ success: true, isTruncated: false, objects });
  const dialog = page.getByRole('dialog');
  await expect.element(dialog).toHaveAccessibleName('Glacier Restore');
  await expectAccessible(dialog.element());
  expect(
    dialog
      .getByRole('listitem')
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual(['b.movGlacier Deep Archive', 'd.movGlacier Flexible Retrieval']);
  await button('Review restore for d.mov').click();
  await expect.element(dialog).toHaveAccessibleName('Restore from Glacier');
  await expect.element(dialog).toHaveTextContent('Restore status for d.mov');
  await button('Cancel').click();

  answerApi({
    // A failed answer carries an empty objects array as well. Taken for a listing, it would look
    // like a folder with nothing to restore.
    listObjectsForBucket: async () => ({ success: false, error: '', code: 'AccessDenied', objects: [] }),
  });
  await button('Refresh objects').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  // A new nonce asks for the tool again. This time it has to say that nothing is listed instead of
  // opening the dialog.
  await screen.rerender(requested(2));
  await expect.element(page.getByText('Nothing is listed yet')).toBeVisible();
});
