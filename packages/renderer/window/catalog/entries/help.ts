/*
 * Lists help topics and legal documents as catalog entries that lead to something to read. Guides
 * target a documentation page, and legal entries target a document by its docId. entriesAt adds
 * the global scope and the path of each group.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * Each guide names its page twice, once as the target and once as docs, including the section
 * where there is one. Change both together, or the entry would open one page and cite another.
 */
const guides = entriesAt({ scope: 'global', path: ['Documentation'] }, [
  {
    id: 'help-keyboard-shortcuts',
    title: 'Keyboard shortcuts',
    target: { kind: 'docs', pageId: 'keyboard-shortcuts' },
    docs: { pageId: 'keyboard-shortcuts' },
    keywords: 'keys hotkeys bindings',
  },
  {
    id: 'help-search-sources',
    title: 'Where search results come from',
    target: { kind: 'docs', pageId: 'in-bucket-search', section: 'Search Sources' },
    docs: { pageId: 'in-bucket-search', section: 'Search Sources' },
    keywords: 'index live listing stale missing',
  },
  {
    id: 'help-access-denied',
    title: 'Explain Access Denied errors',
    target: { kind: 'docs', pageId: 'permission-diagnostics' },
    docs: { pageId: 'permission-diagnostics' },
    keywords: '403 forbidden permission problem not authorized',
  },
  {
    id: 'help-cost-preflight',
    title: 'How costs are reviewed',
    target: { kind: 'docs', pageId: 'cost-permission-preflight' },
    docs: { pageId: 'cost-permission-preflight' },
    keywords: 'permissions preflight estimate price bill before running',
  },
  {
    id: 'help-live-benchmarks',
    title: 'Live AWS benchmarks',
    target: { kind: 'docs', pageId: 'measured-benchmarks', section: 'Live AWS Benchmarks' },
    docs: { pageId: 'measured-benchmarks', section: 'Live AWS Benchmarks' },
    keywords: 'speed performance measure test',
  },
]);

/**
 * The three entries share a single docs object by reference and are told apart by docId.
 */
const documents = entriesAt({ scope: 'global', path: ['Legal'], docs: { pageId: 'legal-documents' } }, [
  {
    id: 'help-terms',
    title: 'Terms & Conditions',
    target: { kind: 'legal', docId: 'terms' },
    keywords: 'of service contract',
  },
  {
    id: 'help-privacy',
    title: 'Privacy Policy',
    target: { kind: 'legal', docId: 'privacy' },
    keywords: 'personal data gdpr',
  },
  {
    id: 'help-eula',
    title: 'End-User License Agreement',
    target: { kind: 'legal', docId: 'eula' },
    keywords: 'eula licence contract',
  },
]);

/**
 * Guides come first, then the legal documents: 5 + 3 = 8 entries.
 */
export const helpEntries = [...guides, ...documents];
