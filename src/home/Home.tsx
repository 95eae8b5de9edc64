/*
 * Lays out the start screen and decides which parts appear. The designs come from the
 * application's state, while the expanded design and the scroll position live here. One printer
 * desk is made here and handed to the bar, the shared data, the printers and the dialogs, so that
 * they work on the same state. A capturing click handler around it all filters repeated clicks
 * before the buttons get them.
 */
import { useRef, useState } from 'react';
import { useAppState } from '../widgets/appStore';
import { PinnedDesigns } from './designs/PinnedDesigns';
import { RecentDesigns } from './designs/RecentDesigns';
import { Footer } from './Footer';
import styles from './Home.module.css';
import { HomeDialogs } from './HomeDialogs';
import { mapHomeStateToProps } from './homeState';
import { NoDesigns } from './NoDesigns';
import { Printers } from './printers/Printers';
import { usePrinterDesk } from './printers/usePrinterDesk';
import { ServerFault } from './ServerFault';
import { SharedData } from './SharedData';
import { TopBar } from './TopBar';

/** The application's entry: begins designs and opens those that the user works with. */
export const Home = () => {
  const { isLoading, pinnedDocs, recentDocs } = mapHomeStateToProps(useAppState((state) => state));
  const [activeRecentDocument, setActiveRecentDocument] = useState<string | null>(null);
  const [isScrolled, setScrolled] = useState(false);
  // Lets the logo in the bar scroll the content, which is a sibling of the bar. It is null until
  // main is rendered, hence the optional call.
  const content = useRef<HTMLElement>(null);
  const hasPinned = pinnedDocs.length > 0;
  const hasRecent = recentDocs.length > 0;
  // Switches the ways to start a design between two places: with designs they stand in the bar,
  // without any NoDesigns shows them in the content.
  const hasDesigns = hasPinned || hasRecent;
  const desk = usePrinterDesk();
  // Who has pinned nothing yet finds the newest design at hand.
  const expandedDocument = activeRecentDocument ?? (hasPinned ? null : (recentDocs[0]?.fullPath ?? null));
  // Must stay below the hooks, since React needs the same hooks in the same order on each render,
  // loading or not.
  if (isLoading) return <div className={styles.home} />;
  return (
    <div className={styles.home} onClickCapture={ignoreSecondClick}>
      <TopBar
        desk={desk}
        showsStarts={hasDesigns}
        hasShadow={isScrolled}
        onLogoClick={() => content.current?.scrollTo({ top: 0, behavior: 'smooth' })}
      />
      <main
        ref={content}
        className={styles.content}
        onScroll={({ currentTarget }) => setScrolled(currentTarget.scrollTop > 0)}
      >
        <div className={styles.columns}>
          <div>
            <ServerFault of="HTTP" />
            <ServerFault of="MQTT" />
            <SharedData desk={desk} />
            {hasPinned && (
              <section aria-labelledby="pinned-designs">
                <h2 id="pinned-designs">Pinned Designs</h2>
                <PinnedDesigns designs={pinnedDocs} />
              </section>
            )}
            {hasRecent && (
              <section aria-labelledby="recent-designs">
                <h2 id="recent-designs">Recent Designs</h2>
                <RecentDesigns
                  designs={recentDocs}
                  expanded={expandedDocument}
                  toggle={(path) => setActiveRecentDocument(activeRecentDocument === path ? null : path)}
                />
              </section>
            )}
            {!hasDesigns && <NoDesigns desk={desk} />}
          </div>
          <Printers desk={desk} />
        </div>
      </main>
      <Footer />
      <HomeDialogs desk={desk} />
    </div>
  );
};

/** Who double-clicks wants one new label, and one design taken off the list: the next one moves up to its place. */
const ignoreSecondClick = (event: React.MouseEvent): void => {
  // React passes events from a portal up through the component tree, so clicks in a dialog arrive
  // here although its elements lie elsewhere in the page. Only the DOM check tells them apart.
  const isInDialog = !event.currentTarget.contains(event.target as Node);
  // The detail counts clicks in quick succession: 1 passes, 2 is stopped on its way down, before a
  // button's onClick runs. Clicks made by the keyboard have 0 and pass.
  if (event.detail > 1 && !isInDialog) event.stopPropagation();
};
