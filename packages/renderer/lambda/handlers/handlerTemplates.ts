/*
 * Keeps a table with one handler template for each pair of language and event category, and finds
 * the one that fits a runtime. The table is built once, when the module loads, from the list of S3
 * categories; the handler's text is written only when an entry's template function is called with
 * the options of a function.
 */
import { isNodeRuntime, isPythonRuntime } from '@corvane/bridge/lambda/runtimes.ts';
import { S3_EVENT_CATEGORIES, type S3EventCategoryId } from '@corvane/bridge/lambda/s3Events.ts';
import { defaultHandlerDependencies } from './handlerDependencies.ts';
import { nodeHandler } from './nodeHandler.ts';
import type { HandlerTemplateOptions } from './programs.ts';
import { pythonHandler } from './pythonHandler.ts';

/** Writes the handler for one kind of events, in one language. */
export interface HandlerTemplateEntry {
  /** The newest of the language, and stands for all of them. */
  runtime: string;
  eventCategory: S3EventCategoryId;
  eventTypes: readonly string[];
  template: (options: HandlerTemplateOptions) => string;
  /** What it imports with Powertools. */
  dependencies: readonly string[];
  description: string;
}

/**
 * Typed by category id, so a new category does not compile until it has a text here.
 */
const triggers: Record<S3EventCategoryId, string> = {
  ObjectCreated: 'ObjectCreated events - triggered when objects are uploaded',
  ObjectRemoved: 'ObjectRemoved events - triggered when objects are deleted',
  ObjectRestore: 'ObjectRestore events - triggered during Glacier restores',
  Replication: 'Replication events - monitors cross-region replication',
  Tagging: 'ObjectTagging events - triggered when tags change',
  Lifecycle: 'Lifecycle events - triggered by lifecycle rules',
  IntelligentTiering: 'Intelligent-Tiering events - Archive tier changes',
};

const templatesOf = (
  runtime: string,
  handler: string,
  write: (category: S3EventCategoryId, options: HandlerTemplateOptions) => string,
): HandlerTemplateEntry[] =>
  S3_EVENT_CATEGORIES.map(({ id, events }) => ({
    runtime,
    eventCategory: id,
    eventTypes: events.map(({ value }) => value),
    // The category is bound here, so callers pass only the options.
    template: (options) => write(id, options),
    dependencies: defaultHandlerDependencies(runtime),
    description: `${handler} for S3 ${triggers[id]}`,
  }));

const NODE_HANDLER_TEMPLATES = templatesOf('nodejs24.x', 'Handler', nodeHandler);
const PYTHON_HANDLER_TEMPLATES = templatesOf('python3.14', 'Python handler', pythonHandler);
export const HANDLER_TEMPLATES: readonly HandlerTemplateEntry[] = [
  ...NODE_HANDLER_TEMPLATES,
  ...PYTHON_HANDLER_TEMPLATES,
];

/** All runtimes of a language share its handlers. */
export function findHandlerTemplate(
  runtime: string,
  category: S3EventCategoryId | undefined,
): HandlerTemplateEntry | undefined {
  // Finds the test that accepts the wanted runtime, then applies it to the entries: "nodejs20.x"
  // passes the Node.js test, and so does the entry's "nodejs24.x". A runtime of neither language
  // leaves no test, and the result is undefined.
  const fits = [isNodeRuntime, isPythonRuntime].find((isOfLanguage) => isOfLanguage(runtime));
  return HANDLER_TEMPLATES.find((entry) => entry.eventCategory === category && fits?.(entry.runtime));
}
