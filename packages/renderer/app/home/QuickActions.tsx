/*
 * Offers a fixed table of shortcuts as buttons, less those whose area the interface mode hides.
 * Each entry carries its own run function, which either navigates to a workspace, with or without
 * a section, or sends a window event for a dialog that belongs to no workspace. The component adds
 * only the translation and the filter.
 */
import {
  Cable,
  FolderOpen,
  Globe,
  type LucideIcon,
  Server,
  ShieldCheck,
  TableProperties,
  Upload,
  Workflow,
} from 'lucide-react';
import { useStore } from 'zustand';
import { Button } from '../../ui/index.ts';
import {
  type Area,
  interfaceModeStore,
  isAreaVisible,
  type NavigateWorkspace,
  sendWindowEvent,
  type TextKey,
  useTranslation,
} from '../../window/index.ts';

/**
 * The table is built once, outside any component, so run is given the navigation function at the
 * click instead of holding one.
 */
interface QuickAction {
  text: TextKey;
  icon: LucideIcon;
  area: Area;
  run(navigate: NavigateWorkspace): void;
}

/**
 * The order here is the order on the page. The text key also serves as the React key, so no two
 * entries may share one.
 */
const quickActions: readonly QuickAction[] = [
  { text: 'action.browse', icon: FolderOpen, area: 'core', run: (navigate) => navigate('browse') },
  { text: 'action.upload', icon: Upload, area: 'core', run: (navigate) => navigate('browse') },
  {
    text: 'action.security',
    icon: ShieldCheck,
    area: 'security',
    // The second argument names the section to open within the workspace.
    run: (navigate) => navigate('operate', 'guardrails'),
  },
  {
    text: 'action.athena',
    icon: TableProperties,
    area: 'data',
    run: (navigate) => navigate('build', 'lakehouse'),
  },
  {
    text: 'action.cloudfront',
    icon: Globe,
    area: 'websites',
    run: (navigate) => navigate('cloudfront'),
  },
  {
    text: 'action.events',
    icon: Workflow,
    area: 'automation',
    run: (navigate) => navigate('build', 'pipelines'),
  },
  {
    text: 'action.compatible',
    icon: Server,
    area: 'core',
    // The navigation argument is left unused here, since whoever listens for the event does the
    // opening.
    run: () => sendWindowEvent('mirelo:open-compatible-connection'),
  },
  {
    text: 'action.protocols',
    icon: Cable,
    area: 'files',
    run: () => sendWindowEvent('mirelo:open-external-protocol'),
  },
];

/** The most common tasks, a click away. */
export function QuickActions({ onNavigate }: { onNavigate: NavigateWorkspace }) {
  const { t } = useTranslation();
  // Subscribes to the whole mode, so buttons come and go as soon as it changes.
  const state = useStore(interfaceModeStore);
  return (
    <section>
      <h2 className="font-semibold text-base">{t('home.quickActions')}</h2>
      <p className="text-muted">{t('home.quickActionsDescription')}</p>
      <div className="mt-3 grid grid-cols-2 @2xl:grid-cols-4 gap-2">
        {quickActions
          .filter(({ area }) => isAreaVisible(state, area))
          .map(({ text, icon: Icon, run }) => (
            <Button
              key={text}
              variant="outline"
              size="lg"
              className="h-11 justify-start gap-2.5 px-3 text-left"
              onClick={() => run(onNavigate)}
            >
              <Icon aria-hidden className="text-accent" />
              <span className="truncate">{t(text)}</span>
            </Button>
          ))}
      </div>
    </section>
  );
}
