/*
 * Holds the recipes as plain data: each has an ordered list of steps, and each step names the
 * place where it is done. RecipesView draws a card from each entry and hands a step's place to
 * openPlace, so adding or changing a recipe needs no code as long as its places are of a known
 * kind. Ids and step titles are more than text, since the view keeps the ticks of the user under
 * them.
 */
import type { WorkspaceRequest } from '../../window/index.ts';

/** Where a step is done. Tools need a bucket, all else opens without one. */
export type StepPlace =
  | { tool: string; tab?: string }
  | { screen: 'money-leaks' | 'cost-explorer' }
  | { workspace: 'cloudfront'; request?: WorkspaceRequest };

/**
 * One line of a checklist. Nothing in it says whether the step is done: the view keeps that
 * itself, and only the user's tick changes it.
 */
export interface Step {
  /**
   * Also the identity of the step within its recipe: the view uses it as the list key and stores
   * it for a ticked step. It has to be unique in the recipe, and a new wording makes a step that
   * was ticked appear open again.
   */
  title: string;
  /** Why, and what to look out for. */
  text: string;
  /** What the button says that leads there. */
  open: string;
  /**
   * Decides when the button can be pressed. A place with a tool is disabled until a bucket is
   * selected, while the other two kinds are open from the start.
   */
  place: StepPlace;
}

/**
 * What one card shows. The id is not in here but is the key in the record below; a request opens a
 * card by that id, and one that matches no key opens none. Cards appear in the order of the
 * record, as text keys keep the order in which they were written.
 */
export interface Recipe {
  title: string;
  /** What the user has in the end. */
  result: string;
  /**
   * Shown in this order, which is the order to work in, though nothing enforces it: a later step
   * can be opened or ticked before an earlier one. The length is the total in the card's badge.
   */
  steps: readonly Step[];
}

/**
 * Shortens the places that differ only in their tab of the bucket settings: settings('lifecycle')
 * gives { tool: 'bucket-settings', tab: 'lifecycle' }. As it has a tool, such a step needs a
 * bucket.
 */
const settings = (tab: string): StepPlace => ({ tool: 'bucket-settings', tab });

/** Checklists that lead to the tools for something that takes several of them. They do nothing by themselves. */
export const recipes: Readonly<Record<string, Recipe>> = {
  'recoverable-bucket': {
    title: 'Make a bucket recoverable',
    result: 'What is deleted or replaced by mistake comes back.',
    steps: [
      {
        title: 'Keep versions',
        text: 'From then on S3 keeps what is deleted or replaced. It also bills it, as any other object.',
        open: 'Versioning',
        place: settings('versioning'),
      },
      {
        title: 'Decide how long',
        text: 'A rule that removes old versions after 30 or 90 days keeps the costs within bounds.',
        open: 'Lifecycle rules',
        place: settings('lifecycle'),
      },
      {
        title: 'Forbid deletion where nothing may get lost',
        text: 'With Object Lock nobody can delete a version before its time, not even you.',
        open: 'Object Lock',
        place: { tool: 'advanced-features', tab: 'objectlock' },
      },
      {
        title: 'Try it out',
        text: 'Delete a file that you do not need, and bring it back. A way back that nobody has tried is none.',
        open: 'Time Travel',
        place: { tool: 'time-travel' },
      },
    ],
  },
  'lower-storage-cost': {
    title: 'Lower storage cost',
    result: 'You pay for what you use, and less for what you rarely do.',
    steps: [
      {
        title: 'See what costs money for nothing',
        text: 'Old versions, uploads that never ended, and small files in expensive classes.',
        open: 'Money leaks',
        place: { screen: 'money-leaks' },
      },
      {
        title: 'Throw away half uploads',
        text: 'Their parts are billed and show up in no list of files.',
        open: 'Multipart uploads',
        place: { tool: 'multipart-uploads' },
      },
      {
        title: 'Move what is rarely read',
        text: 'Cheaper classes bill reading, small files and early deletion. The dialog says how much.',
        open: 'Storage classes',
        place: { tool: 'storage-class' },
      },
      {
        title: 'Let a rule do it from now on',
        text: 'New files move by themselves once they are old enough.',
        open: 'Lifecycle rules',
        place: settings('lifecycle'),
      },
      {
        title: 'Look at the bill',
        text: 'What you have changed shows there after a day or two.',
        open: 'Cost Explorer',
        place: { screen: 'cost-explorer' },
      },
    ],
  },
  'external-upload': {
    title: 'Receive files from others',
    result: 'Others send you files without an account, and see nothing of yours.',
    steps: [
      {
        title: 'Make an upload page',
        text: 'You choose the folder, how much may come, and when it ends.',
        open: 'Drop zones',
        place: { tool: 'drop-zones' },
      },
      {
        title: 'Look through what has come',
        text: 'Files of strangers can hold anything. Open none that you did not expect.',
        open: 'Security scanner',
        place: { tool: 'security-scanner' },
      },
      {
        title: 'Close the page',
        text: 'Once all is there, nobody needs the address any more.',
        open: 'Drop zones',
        place: { tool: 'drop-zones' },
      },
    ],
  },
  'publish-private-site': {
    title: 'Publish a private site',
    result: 'Everybody sees your pages, and nobody gets into the bucket.',
    steps: [
      {
        title: 'Keep the bucket closed',
        text: 'All four settings of Block Public Access stay on. Visitors come through CloudFront alone.',
        open: 'Block Public Access',
        place: { tool: 'access-control', tab: 'public-access-block' },
      },
      {
        title: 'Put CloudFront before it',
        text: 'The distribution gets a right of its own to read the bucket. It takes some minutes until it is everywhere.',
        open: 'Create distribution',
        place: { workspace: 'cloudfront', request: { action: 'create-distribution' } },
      },
      {
        title: 'Open your site',
        text: 'When a page answers 403, the site doctor finds out why.',
        open: 'Site doctor',
        place: { workspace: 'cloudfront', request: { action: 'site-doctor' } },
      },
    ],
  },
};
