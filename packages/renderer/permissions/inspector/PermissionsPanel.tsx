import { visibleName } from '@corvane/bridge/visibleText.ts';
import { SquareArrowOutUpRight, X } from 'lucide-react';
import { type ComponentType, lazy, Suspense } from 'react';
import { useStore } from 'zustand';
import {
  type CapabilityName,
  CapabilityTabTrigger,
  ProviderCapabilityGate,
} from '../../connections/index.ts';
import { Badge, Button, IconButton, mergeClassNames, Tabs, TabsContent, TabsList } from '../../ui/index.ts';
import { inspectorStore, type PermissionsTab } from '../../window/index.ts';
import type { AccessCardProps } from './cardProps.ts';

interface Props extends AccessCardProps {
  /** Closes the Inspector, where the panel has it for itself. */
  onClose?: (() => void) | undefined;
}

interface Card {
  tab: PermissionsTab;
  label: string;
  capability: CapabilityName;
  /** What the setting is called where the connection's provider lacks it. */
  feature: string;
  Panel: ComponentType<AccessCardProps>;
}

const cards: Card[] = [
  {
    tab: 'acl',
    label: 'ACL',
    capability: 'acl',
    feature: 'ACL',
    Panel: lazy(async () => ({ default: (await import('../acl/AclPanel.tsx')).AclPanel })),
  },
  {
    tab: 'policy',
    label: 'Policy',
    capability: 'bucketPolicy',
    feature: 'Bucket policy',
    Panel: lazy(async () => ({
      default: (await import('../bucket-policy/BucketPolicyPanel.tsx')).BucketPolicyPanel,
    })),
  },
  {
    tab: 'pab',
    label: 'Public',
    capability: 'publicAccessBlock',
    feature: 'Block Public Access',
    Panel: lazy(async () => ({
      default: (await import('../public-access-block/PublicAccessBlockPanel.tsx')).PublicAccessBlockPanel,
    })),
  },
  {
    tab: 'cors',
    label: 'CORS',
    capability: 'cors',
    feature: 'CORS',
    Panel: lazy(async () => ({ default: (await import('../cors/CorsPanel.tsx')).CorsPanel })),
  },
];

/** Who may reach a bucket, one card for each setting. Only the card that is shown exists, and reads what it shows. */
export function PermissionsPanel({ onClose, ...card }: Props) {
  const { bucketName, openFullEditor } = card;
  const shown = useStore(inspectorStore, ({ permissionsTab }) => permissionsTab);
  const { setPermissionsTab } = inspectorStore.getState();
  const name = visibleName(bucketName);
  return (
    <Tabs
      value={shown}
      onValueChange={(tab) => void setPermissionsTab(tab as PermissionsTab)}
      // Another tab can ask about unsaved edits, and reads another setting.
      activationMode="manual"
      className="flex min-h-0 flex-1 flex-col"
    >
      <header className="@container shrink-0 border-line border-b px-4 pb-2">
        <div className={mergeClassNames('flex items-center gap-2', onClose ? 'h-12' : 'h-10')}>
          <h2 className="font-semibold">Permissions</h2>
          <Badge variant="outline" title={name} className="block min-w-0 shrink truncate">
            {name}
          </Badge>
          <Button
            variant="link"
            size="sm"
            aria-label="Open full editor"
            title="Open full editor"
            className="ml-auto text-xs no-underline hover:underline"
            onClick={() => openFullEditor(shown)}
          >
            <span className="@max-2xs:hidden">Full editor</span>
            <SquareArrowOutUpRight aria-hidden className="size-3" />
          </Button>
          {onClose && (
            <IconButton label="Close inspector" compact className="-mr-1.5 text-muted" onClick={onClose}>
              <X aria-hidden />
            </IconButton>
          )}
        </div>
        <TabsList aria-label="Permissions" className="w-full">
          {cards.map(({ tab, label, capability }) => (
            <CapabilityTabTrigger
              key={tab}
              value={tab}
              capability={capability}
              className="px-2 @max-2xs:px-1"
            >
              {label}
            </CapabilityTabTrigger>
          ))}
        </TabsList>
      </header>
      {cards.map(({ tab, capability, feature, Panel }) => (
        <TabsContent
          key={tab}
          value={tab}
          className="relative mt-0 min-h-0 flex-1 -outline-offset-2 scroll-py-4 overflow-y-auto py-4 pr-2 pl-4 [scrollbar-gutter:stable]"
        >
          <ProviderCapabilityGate capability={capability} feature={feature}>
            {/* The card is here within a frame or two, and then says itself what it reads. */}
            <Suspense>
              {/* A save that is under way reads its own bucket again, not the one that is shown by then. */}
              <Panel key={bucketName} {...card} />
            </Suspense>
          </ProviderCapabilityGate>
        </TabsContent>
      ))}
    </Tabs>
  );
}
