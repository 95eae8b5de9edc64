import { Popover, type PopoverProps } from '@mantine/core';
import {
  type CSSProperties,
  cloneElement,
  type FocusEvent,
  type HTMLAttributes,
  type ReactElement,
  type ReactNode,
  type Ref,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import styles from './OrvPopper.module.css';

type PopperEvent = 'hover' | 'click' | 'focus';

export interface OrvPopperProps {
  /** The element that the popup belongs to; a component must pass on its event handlers and its ref. */
  readonly trigger?: ReactElement<HTMLAttributes<HTMLElement>>;
  /** Anchor in place of a trigger. */
  readonly context?: Element | null;
  readonly content: ReactNode;
  readonly position?: keyof typeof positions;
  /** What opens it. A hover popup also opens for the keyboard's focus. */
  readonly on?: PopperEvent | readonly PopperEvent[];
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

/** Texts are typed undisturbed. */
const KEYBOARD_FOCUS = ':focus-visible:not(textarea, input:not([type="checkbox"], [type="radio"]))';

const WINDOW_MARGIN = 16;
const OPEN_DELAY_MS = 500;

/** A popup beside its trigger: a sentence on dark ground, or anything else on a white card. */
export const OrvPopper = ({
  trigger,
  context,
  content,
  position = 'top left',
  on = ['click', 'hover'],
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
  const isSentence = typeof content === 'string';
  const isClickOnly = events.every((event) => event === 'click');
  const [isShown, setShown] = useState(false);
  const isOpen = (open ?? isShown) && !disabled;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const popup = useRef<HTMLDivElement>(null);
  const popupId = useId();

  const show = (shown: boolean, delay = 0) => {
    clearTimeout(timer.current);
    const apply = () => {
      setShown(shown);
      if (!shown) onClose?.();
    };
    if (delay > 0) timer.current = setTimeout(apply, delay);
    else apply();
  };
  useEffect(() => () => clearTimeout(timer.current), []);
  useEffect(() => {
    if (!hideOnScroll || !isOpen) return;
    const onScroll = ({ target }: Event) => {
      if (!popup.current?.contains(target as Node)) setShown(false);
    };
    addEventListener('scroll', onScroll, true);
    return () => removeEventListener('scroll', onScroll, true);
  }, [hideOnScroll, isOpen]);

  const closeDelay = !instantShow ? 1 : events.includes('click') && hoverable ? 300 : 70;
  const leave = () => {
    if (!isClickOnly && !events.includes('focus')) show(false, closeDelay);
  };
  const blur = ({ relatedTarget, currentTarget }: FocusEvent<HTMLElement>) => {
    const isInside = currentTarget.contains(relatedTarget) || popup.current?.contains(relatedTarget);
    if (!isInside && !isClickOnly) show(false);
  };
  const handlers: HTMLAttributes<HTMLElement> = {
    onMouseEnter: () => {
      if (events.includes('hover') && !isOpen) show(true, instantShow ? 50 : OPEN_DELAY_MS);
      else if (!isClickOnly && isShown) clearTimeout(timer.current);
    },
    onMouseLeave: leave,
    onClick: () => {
      if (events.includes('click')) show(!isShown);
      else if (!hoverable) show(false);
    },
    onFocus: ({ target }) => {
      const byKeyboard = events.includes('hover') && target.matches(KEYBOARD_FOCUS);
      if (events.includes('focus') || byKeyboard) show(true);
    },
    onBlur: blur,
    onKeyDown: (event) => {
      if (event.key !== 'Escape' || !isShown) return;
      event.stopPropagation();
      show(false);
    },
  };

  return (
    <Popover
      opened={isOpen}
      onChange={(opened) => show(opened)}
      position={positions[position]}
      // Beside its trigger in the page, so that the Tab key leads into it. From a field it leads on to the next.
      withinPortal={isClickOnly || events.includes('focus') || Boolean(container)}
      portalProps={container ? { target: container } : undefined}
      floatingStrategy="fixed"
      trapFocus={isClickOnly && open === undefined}
      returnFocus={isClickOnly}
      withRoles={isClickOnly && open === undefined}
      middlewares={{ flip: insideWindow(), shift: { ...insideWindow(), crossAxis: true } }}
      withArrow={isSentence}
      arrowSize={10}
      width={flowing ? 'max-content' : undefined}
      transitionProps={{ duration: 120 }}
    >
      <Popover.Target>
        {trigger ? (
          withHandlers(trigger, handlers, isOpen ? popupId : undefined)
        ) : (
          <Anchor element={context} />
        )}
      </Popover.Target>
      <Popover.Dropdown
        ref={popup}
        {...(!isClickOnly && { id: popupId, role: isSentence ? 'tooltip' : 'group' })}
        className={`${isSentence ? styles.sentence : styles.card} ${hoverable ? styles.hoverable : ''}`}
        style={style}
        // What is done in the popup is not done to what it explains.
        onClick={(event) => event.stopPropagation()}
        onMouseEnter={() => hoverable && clearTimeout(timer.current)}
        onMouseLeave={leave}
        onMouseDown={(event) => {
          // The field that opened it keeps the focus, and with it the popup.
          if (events.includes('focus') && !(event.target as Element).matches('input, textarea'))
            event.preventDefault();
        }}
        onBlur={blur}
      >
        {content}
      </Popover.Dropdown>
    </Popover>
  );
};

/** The menu bar lies outside the page's root. */
const insideWindow = () => ({
  boundary: document.getElementById('root') ?? undefined,
  padding: WINDOW_MARGIN,
});

/** The trigger with our handlers beside its own. */
const withHandlers = (
  trigger: ReactElement<HTMLAttributes<HTMLElement>>,
  handlers: HTMLAttributes<HTMLElement>,
  describedBy: string | undefined,
): ReactElement => {
  const own = trigger.props as Record<string, unknown>;
  const both = Object.entries(handlers).map(([name, handle]) => [
    name,
    (event: unknown) => {
      (own[name] as typeof handle | undefined)?.(event);
      handle(event);
    },
  ]);
  const descriptions = [trigger.props['aria-describedby'], describedBy].filter(Boolean).join(' ');
  return cloneElement(trigger, {
    'aria-describedby': descriptions || undefined,
    ...Object.fromEntries(both),
  });
};

/** Stands for an element that is drawn elsewhere. */
const Anchor = ({ element, ref }: { element?: Element | null; ref?: Ref<Element> }) => {
  useLayoutEffect(() => {
    if (typeof ref === 'function') ref(element ?? null);
  }, [element, ref]);
  return null;
};
