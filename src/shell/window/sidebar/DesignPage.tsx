import { Tabs } from '@mantine/core';
import { startTransition, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { selectTab } from '../../../actions/window/tabs';
import { isLoading } from '../../../model/busy';
import { useAppState, useAppStore } from '../../../widgets/appStore';
import { Contained } from '../../../widgets/Contained';
import styles from './DesignPage.module.css';
import { sidebarTabs } from './sidebarTabs';

/** The column beside the label: all that is set for a design, in tabs. */
export const DesignPage = () => {
  const { dispatch } = useAppStore();
  const tabIndex = useAppState(({ ui }) => ui.tabIndex);
  const hideTabs = useAppState(({ ui }) => ui.hideTabs);
  const shown = sidebarTabs.find(({ index }) => index === tabIndex) ?? sidebarTabs.at(-1)!;
  const content = useRef<HTMLDivElement>(null);
  const [isScrolled, setScrolled] = useState(false);

  const loading = useAppState(isLoading);
  // A design can have been left on a tab that this window doesn't have.
  useEffect(() => {
    if (!loading && tabIndex !== shown.index) dispatch(selectTab(shown.index));
  }, [loading, tabIndex, shown.index, dispatch]);

  // The other tabs are built behind the shown one, once the label is there to be worked on.
  const [isWhole, setWhole] = useState(false);
  useEffect(() => {
    if (!loading) startTransition(() => setWhole(true));
  }, [loading]);

  // Each tab is found again as it was left, and not as far down as the one before it.
  const places = useRef<Record<number, number>>({});
  useLayoutEffect(() => {
    content.current!.scrollTop = places.current[shown.index] ?? 0;
  }, [shown.index]);

  const handleTabChange = (index: number) => {
    if (index === tabIndex) content.current!.scrollTo({ top: 0, behavior: 'smooth' });
    else dispatch(selectTab(index));
  };

  return (
    <Tabs
      id="design"
      data-panel
      className={styles.sidebar}
      value={String(shown.index)}
      onChange={(value) => handleTabChange(Number(value))}
      keepMounted
      keepMountedMode="display-none"
    >
      {!hideTabs && (
        <Tabs.List grow className={styles.tabs} data-scrolled={isScrolled}>
          {sidebarTabs.map(({ index, title, Title = Tabs.Tab }) => (
            <Title key={index} value={String(index)} className={styles.tab}>
              {title}
            </Title>
          ))}
        </Tabs.List>
      )}
      <div
        ref={content}
        className={styles.content}
        onScroll={({ currentTarget: { scrollTop } }) => {
          places.current[shown.index] = scrollTop;
          setScrolled(scrollTop > 0);
        }}
      >
        {sidebarTabs.map(({ index, Content }) => (
          <Tabs.Panel key={index} value={String(index)}>
            {(isWhole || index === shown.index) && (
              <Contained>
                <Content />
              </Contained>
            )}
          </Tabs.Panel>
        ))}
      </div>
    </Tabs>
  );
};
