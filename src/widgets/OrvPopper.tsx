import { Popover, type PopoverProps } from '@mantine/core';
import {
  type CSSProperties,
  cloneElement,
  type HTMLAttributes,
  type ReactElement,
  type ReactNode,
  type Ref,
  useId,
  useLayoutEffect,
  useRef,
} from 'react';
import { PopupAround } from './newestPopup';
import styles from './OrvPopper.module.css';
import { type PopperEvent, usePopperEvents } from './usePopperEvents';

export interface OrvPopperProps {
  /** The element that the popup belongs to; a component must pass on its event handlers and its ref. */
  readonly children?: ReactElement<HTMLAttributes<HTMLElement>>;
  /** The popup stands beside this element, in place of the trigger. */
  readonly context?: Element | null;
  readonly content: ReactNode;
  readonly position?: keyof typeof positions;
  /** What opens it: the pointer that rests on its trigger, unless something else is named. */
  readonly on?: PopperEvent | readonly PopperEvent[];
  /** A hover popup also opens for the keyboard's focus. One full of controls rather opens on a press. */
  readonly followsFocus?: boolean;
  /** Stays open while the pointer is over it. */
  readonly hoverable?: boolean;
  readonly hideOnScroll?: boolean;
  /** As wide as its content. */
  readonly flowing?: boolean;
  readonly instantShow?: boolean;
  readonly disabled?: boolean;
  /** Where the popup's element goes, when it may not stand beside the trigger's. */
  readonly container?: HTMLElement | null;
  /** Held open or closed from outside; `onClose` tells when it wants to close. */
  readonly open?: boolean;
  readonly onClose?: () => void;
  readonly style?: CSSProperties;
}

const positions = {
  'top left': 'top-start',
  'top center': 'top',
  'top right': 'top-end',
  'bottom left': 'bottom-start',
  'bottom center': 'bottom',
  'bottom right': 'bottom-end',
  'left center': 'left',
  'right center': 'right',
} as const satisfies Record<string, PopoverProps['position']>;

const WINDOW_MARGIN = 16;
const GAP = 8;

/** A popup beside its trigger: a sentence on dark ground, or anything else on a white card. */
export const OrvPopper = ({
  children: trigger,
  context,
  content,
  position = 'left center',
  on = 'hover',
  followsFocus = true,
  hoverable = false,
  hideOnScroll = false,
  flowing = false,
  instantShow = false,
  disabled = false,
  container,
  open,
  onClose,
  style,
}: OrvPopperProps) => {
  const events = [on].flat();
  const popup = useRef<HTMLDivElement>(null);
  const popupId = useId();
  const isApart = context !== undefined;
  const rules = { on: events, hoverable, followsFocus, instantShow, hideOnScroll, disabled, onClose };
  const { isShown, show, dismiss, around, triggerEvents, popupEvents } = usePopperEvents(popup, rules);
  const isOpen = (open ?? isShown) && !disabled;
  const isSentence = typeof content === 'string';
  /** Works like a small dialog: it takes the focus and gives it back. */
  const isDialog = open === undefined && events.every((event) => event === 'click');

  const target = trigger && withEvents(trigger, triggerEvents, isOpen && !isDialog ? popupId : undefined);
  return (
    <PopupAround value={around}>
      <Popover
        opened={isOpen}
        onChange={(opened) => (opened ? show(true) : dismiss())}
        position={positions[position]}
        // Beside its trigger in the page, so that the Tab key leads into it. From a field it leads on to the next.
        withinPortal={isDialog || isSentence || events.includes('focus') || Boolean(container)}
        portalProps={container ? { target: container } : undefined}
        floatingStrategy="fixed"
        // The library hands it on to its own positions, which take functions, too.
        offset={hoverable ? (besidePanel as unknown as number) : GAP}
        trapFocus={isDialog}
        returnFocus={isDialog}
        withRoles={isDialog}
        middlewares={{ flip: insideWindow(), shift: { ...insideWindow(), crossAxis: true } }}
        withArrow={isSentence}
        arrowSize={10}
        width={flowing ? 'max-content' : undefined}
        transitionProps={{ duration: 120 }}
      >
        {isApart && target}
        <Popover.Target>{isApart ? <Anchor element={context} /> : target}</Popover.Target>
        <Popover.Dropdown
          ref={popup}
          {...(!isDialog && { id: popupId, role: isSentence ? 'tooltip' : 'group' })}
          className={[
            isSentence ? styles.sentence : styles.card,
            flowing && styles.flowing,
            hoverable && styles.hoverable,
            !hoverable && (isSentence || events.every((event) => event === 'hover')) && styles.passive,
          ]
            .filter(Boolean)
            .join(' ')}
          style={style}
          {...popupEvents}
        >
          {isSentence ? content : <div className={styles.content}>{content}</div>}
        </Popover.Dropdown>
      </Popover>
    </PopupAround>
  );
};

interface Placed {
  readonly placement: string;
  readonly elements: { readonly reference: Element };
}

/**
 * A popup that takes clicks stands beside the whole panel of its trigger, at that one's height: it would lie on the
 * trigger's neighbours, and take theirs.
 */
const besidePanel = ({ placement, elements }: Placed): number => {
  const trigger = elements.reference;
  const panel = trigger.closest('[data-panel]');
  if (!panel) return GAP;
  const [inner, outer] = [trigger.getBoundingClientRect(), panel.getBoundingClientRect()];
  if (placement.startsWith('left')) return inner.left - outer.left + GAP;
  return placement.startsWith('right') ? outer.right - inner.right + GAP : GAP;
};

/** The menu bar lies outside the page's root. */
const insideWindow = () => ({
  boundary: document.getElementById('root') ?? undefined,
  padding: WINDOW_MARGIN,
});

/** The trigger with our event handlers beside its own. */
const withEvents = (
  trigger: ReactElement<HTMLAttributes<HTMLElement>>,
  events: HTMLAttributes<HTMLElement>,
  describedBy: string | undefined,
): ReactElement => {
  const given = trigger.props as Record<string, unknown>;
  const both = Object.entries(events).map(([name, handle]) => [
    name,
    (event: unknown) => {
      (given[name] as typeof handle | undefined)?.(event);
      handle(event);
    },
  ]);
  const descriptions = [trigger.props['aria-describedby'], describedBy].filter(Boolean).join(' ');
  return cloneElement(trigger, {
    'aria-describedby': descriptions || undefined,
    // Escape closes the popup, and not a dialog around it.
    'data-mantine-escape-popover': describedBy ? true : undefined,
    ...Object.fromEntries(both),
  });
};

/** Stands for an element that is drawn elsewhere. */
const Anchor = ({ element, ref }: { element: Element | null; ref?: Ref<Element> }) => {
  useLayoutEffect(() => {
    if (typeof ref === 'function') ref(element);
  }, [element, ref]);
  return null;
};
