/*
 * Answers knowledge base requests in tests without a window: a test session brings the registry, a
 * workbench keeps its records in the given folder, and the returned client asks the handlers
 * registered there.
 */
import { knowledgeBaseRequests } from '@corvane/bridge/workbench/knowledgeBases.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { storesIn } from '../../testing/testStores.ts';
import { createWorkbench } from '../createWorkbench.ts';
import { registerKnowledgeBases } from './registerKnowledgeBases.ts';

interface Options {
  credentials: ConstructorParameters<typeof TestSession>[0];
  /** For what the program keeps. */
  folder: string;
}

/** For tests: what the window can ask of knowledge bases. */
export function signInToKnowledgeBases({ credentials, folder }: Options) {
  const session = new TestSession(credentials);
  const workbench = createWorkbench(storesIn(folder), () => 'work');
  // Handlers get the session itself, extended in place, not a copy.
  registerKnowledgeBases(session.registry, Object.assign(session, { workbench, pause: 0 }));
  return clientOf(session.registry, knowledgeBaseRequests);
}
