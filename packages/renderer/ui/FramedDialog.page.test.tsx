/*
 * Checks that a framed dialog scrolls only in its body. It measures the title and the footer's
 * button once, then scrolls to the last of many rows and opens a section below them, and compares
 * the places after each step.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  Button,
  Checkbox,
  CollapsibleSection,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
} from './index.ts';

/**
 * Sixty rows, "0.txt" to "59.txt", to make the body taller than its frame; without overflow
 * nothing would scroll and the test would say nothing.
 */
const files = Array.from({ length: 60 }, (_, index) => `${index}.txt`);

test('header and footer stay where they are, however far down something is shown', async () => {
  await render(
    <Dialog open>
      <FramedDialogContent>
        <FramedDialogHeader>
          <DialogTitle>Files</DialogTitle>
          <DialogDescription>What to keep</DialogDescription>
        </FramedDialogHeader>
        <DialogBody>
          <form>
            {files.map((name) => (
              <div key={name} className="py-2">
                <Checkbox aria-label={name} />
              </div>
            ))}
            <CollapsibleSection title="More">
              <p className="h-20">Less</p>
            </CollapsibleSection>
          </form>
        </DialogBody>
        <FramedDialogFooter>
          <Button>Keep</Button>
        </FramedDialogFooter>
      </FramedDialogContent>
    </Dialog>,
  );
  const ends = [page.getByRole('heading', { name: 'Files' }), page.getByRole('button', { name: 'Keep' })];
  // Measures anew on each call, relative to the window, so any shift of the frame's content shows
  // as another number.
  const places = () => ends.map((end) => end.element().getBoundingClientRect().top);
  const before = places();
  const last = page.getByRole('checkbox', { name: '59.txt' });
  // This scrolls every ancestor that can scroll, even one with `overflow-hidden`. The frame is
  // such a box, so content that stuck out of the body would push the header away here.
  last.element().scrollIntoView();
  await expect.element(last).toBeInViewport();
  expect(places()).toEqual(before);
  await page.getByRole('button', { name: 'More' }).click();
  // A ratio of 1 wants the whole paragraph in sight, so the body has to scroll on when the section
  // opens at its end.
  await expect.element(page.getByText('Less')).toBeInViewport({ ratio: 1 });
  expect(places()).toEqual(before);
});
