import { Fragment } from 'react';
import { DropdownMenuItem, DropdownMenuLabel, DropdownMenuSeparator } from '../../ui/index.ts';
import {
  type MenuTool,
  type Tool,
  type ToolOffer,
  type ToolSubject,
  translate,
  useTranslation,
} from '../../window/index.ts';

interface Props {
  tools: readonly MenuTool[];
  subject: ToolSubject;
  onChoose: (id: string) => void;
  /** By the numbers of the sections, which a line parts otherwise. */
  headings?: Readonly<Record<number, string>>;
}

/** The tools as rows of a menu, without those that are not for this subject. */
export function ToolMenuItems({ tools, subject, onChoose, headings }: Props) {
  return tools.map((tool, index) => {
    const [section] = tool.menu;
    const isFirst = section !== tools[index - 1]?.menu[0];
    return (
      <Fragment key={tool.id}>
        {isFirst && index > 0 && <DropdownMenuSeparator />}
        {isFirst && headings && <DropdownMenuLabel>{headings[section]}</DropdownMenuLabel>}
        <ToolMenuItem tool={tool} subject={subject} onSelect={() => onChoose(tool.id)} />
      </Fragment>
    );
  });
}

interface ItemProps extends Pick<Props, 'subject'> {
  tool: Tool;
  onSelect: () => void;
}

function ToolMenuItem({ tool, subject, onSelect }: ItemProps) {
  const { locale } = useTranslation();
  const { label, icon: Icon, isDestructive, refusal, useOffer = useAlways } = tool;
  const offer = useOffer(subject);
  if (!offer || refusal?.(subject)) return null;
  return (
    <DropdownMenuItem
      variant={isDestructive ? 'destructive' : 'default'}
      disabled={offer.obstacle !== undefined}
      onSelect={onSelect}
    >
      <Icon aria-hidden />
      <span>
        {translate(locale, label)}
        {offer.obstacle && <span className="block text-xs">{offer.obstacle}</span>}
      </span>
      {offer.hint && <span className="ml-auto pl-3 text-muted text-xs">{offer.hint}</span>}
    </DropdownMenuItem>
  );
}

const useAlways = (): ToolOffer => ({});
