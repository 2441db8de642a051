import { maker, supportEmail } from '@corvane/bridge/app/product.ts';
import { FileText, type LucideIcon, ScrollText, ShieldCheck } from 'lucide-react';
import eula from './texts/eula.md?raw';
import privacy from './texts/privacy-policy.md?raw';
import terms from './texts/terms-and-conditions.md?raw';

interface LegalDocument {
  id: string;
  title: string;
  /** Under the title, in small. */
  description: string;
  icon: LucideIcon;
  /** By which the other texts link to it. */
  fileName: string;
  markdown: string;
}

const details: Record<string, string> = { support: supportEmail, ...maker };

/** Puts the maker's details where a text names them. */
const fillIn = (text: string) => text.replace(/\{(\w+)\}/g, (_, name: string) => details[name]!);

/** The texts that came with this version, so that they can be read without a network. */
export const legalDocuments: readonly [LegalDocument, ...LegalDocument[]] = [
  {
    id: 'terms',
    title: 'Terms & Conditions',
    description: 'Your storage, its costs, sharing, and what we answer for.',
    icon: ScrollText,
    fileName: 'terms-and-conditions.md',
    markdown: fillIn(terms),
  },
  {
    id: 'privacy',
    title: 'Privacy Policy',
    description: 'How we handle credentials, telemetry, and personal data.',
    icon: ShieldCheck,
    fileName: 'privacy-policy.md',
    markdown: fillIn(privacy),
  },
  {
    id: 'eula',
    title: 'End-User License Agreement',
    description: 'What you may do with the program, updates, and copies.',
    icon: FileText,
    fileName: 'eula.md',
    markdown: fillIn(eula),
  },
];
