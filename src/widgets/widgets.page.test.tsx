/*
 * Drives the widgets in a real browser with typed keys, pointer moves and input method events, and
 * checks both what a field shows and what reaches the form or a callback. Most tests render with
 * show, act through userEvent, and then compare; for form fields, show also returns stored, which
 * reads the value held under a name. Storing and popups lag behind the input, so such results are
 * polled with vi.waitFor or expect.element, while a fixed wait stands where something must not
 * happen. The callbacks are mocks that change no props, so a widget keeps the value it was first
 * given.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { wait } from '../lib/promises';
import { DimensionField } from './DimensionField';
import { useFormValues } from './form/FormScope';
import { IntegerField } from './IntegerField';
import { OrvColor } from './OrvColor';
import { OrvPopper } from './OrvPopper';
import { OrvSelect } from './OrvSelect';
import { Choice, PanelMenu } from './PanelMenu';
import { PercentageField } from './PercentageField';
import { Slider } from './Slider';
import { show } from './testing/show';
import { takeTypedNumbers } from './typedNumbers';

beforeAll(takeTypedNumbers);
// Later tests move the pointer to fixed places such as x 5, y 650 and x 600, y 600, which have to
// lie inside the window.
beforeEach(() => page.viewport(900, 700));

/**
 * Reads the live text of the input, which may differ from the stored value while somebody types.
 * It throws unless exactly one text box has that name.
 */
const text = (name: string) => (page.getByRole('textbox', { name }).element() as HTMLInputElement).value;

test('Numbers can be typed digit by digit, and settle when the field is left', async () => {
  const { stored } = show(
    <>
      <PercentageField name="scale" leftLabel="Scaling" placeholder="100" />
      <DimensionField name="left" leftLabel="Left" placeholder="None" isMetric={false} onClick={() => {}} />
    </>,
  );
  await userEvent.click(page.getByLabelText('Scaling'));
  await userEvent.keyboard('100.5');
  expect(text('Scaling')).toBe('100.5');
  // 100.57 would have a second decimal, so the key is refused and the text stays as it was.
  await userEvent.keyboard('7');
  expect(text('Scaling')).toBe('100.5');
  await userEvent.click(page.getByLabelText('Left'));
  await userEvent.keyboard('1.50');
  // Leaving the field is what trims 1.50 to 1.5; until then the zero has to stay, or 1.505 could
  // not be typed.
  await userEvent.keyboard('{Tab}');
  expect(text('Left')).toBe('1.5');
  // A percentage is stored as a fraction, so 100.5 becomes 1.005. Both fields store strings.
  await vi.waitFor(() => expect([stored('scale'), stored('left')]).toEqual(['1.005', '1.5']));
});

test('The comma of a number pad is the decimal point, and other digits count, too', async () => {
  const { stored } = show(
    <>
      <PercentageField name="scale" leftLabel="Scaling" placeholder="100" />
      <DimensionField name="left" leftLabel="Left" placeholder="None" isMetric onClick={() => {}} />
      <IntegerField name="skip" leftLabel="Skip" placeholder="" maxInt={29} />
    </>,
  );
  // The click on the next field leaves the one before, so only the last field needs the Tab after
  // the loop.
  for (const [field, typed] of [
    ['Scaling', '98,5'],
    ['Left', '٦٣٫٥'],
    ['Skip', '۱۲'],
  ]) {
    await userEvent.click(page.getByLabelText(field!));
    await userEvent.keyboard(typed!);
  }
  await userEvent.keyboard('{Tab}');
  // The whole number is stored as a number, the other two as strings with plain digits and a
  // point: 98,5 % becomes 0.985.
  await vi.waitFor(() => expect(['scale', 'left', 'skip'].map(stored)).toEqual(['0.985', '63.5', 12]));
});

test('Digits of an input method are there once, and only when they are composed', async () => {
  const { stored } = show(
    <>
      <IntegerField name="skip" leftLabel="Skip" placeholder="" maxInt={29} />
      <DimensionField name="left" leftLabel="Left" placeholder="None" isMetric onClick={() => {}} />
    </>,
  );
  // Plays an input method through the browser's debugging protocol: the composed text grows by one
  // character at a time, and is then committed.
  const compose = async (field: string, typed: string) => {
    await userEvent.click(page.getByLabelText(field));
    for (let end = 1; end <= typed.length; end++) {
      const composing = { text: typed.slice(0, end), selectionStart: end, selectionEnd: end };
      // Each call replaces the composition so far, with the caret behind its last character. For
      // the first field that is １, then １２.
      await cdp().send('Input.imeSetComposition', composing);
      // During composition the text must stand exactly as composed, wide digits included; changing
      // it here would disturb the input method.
      expect(text(field)).toBe(composing.text);
    }
    // Commits the text in place of the composition. A field that also took the composed digits
    // would end up with 1212 instead of 12.
    await cdp().send('Input.insertText', { text: typed });
  };
  await compose('Skip', '１２');
  await compose('Left', '６３．５');
  await userEvent.keyboard('{Tab}');
  await vi.waitFor(() => expect(['skip', 'left'].map(stored)).toEqual([12, '63.5']));
});

/** What shows other values, too, is drawn anew with each of them. */
const RedrawnField = () => {
  // Called only for the redraw that a changed form value causes; the result is not needed.
  useFormValues();
  return <IntegerField name="skip" leftLabel="Skip" placeholder="" maxInt={29} />;
};

test('What is being composed stays while the field stores what was typed before', async () => {
  const { stored } = show(<RedrawnField />);
  await userEvent.click(page.getByLabelText('Skip'));
  await userEvent.keyboard('1');
  // The composition starts right behind the typed 1, without waiting for that 1 to be stored, so
  // the store and its redraw fall into the composition.
  await cdp().send('Input.imeSetComposition', { text: '３', selectionStart: 1, selectionEnd: 1 });
  // Stored is 1 and not 13, as what is still being composed does not count yet.
  await vi.waitFor(() => expect(stored('skip')).toBe(1));
  // Leaves time for a redraw after the store, which could put the stored 1 back over the composed
  // text.
  await wait(50);
  expect(text('Skip')).toBe('1３');
  await cdp().send('Input.insertText', { text: '３' });
  await vi.waitFor(() => expect(stored('skip')).toBe(13));
});

// The form starts with 8.5 as a number, whereas a typed measure is stored as a string. A field
// that stored on mere leaving would turn it into '8.5' and fail the strict comparison.
test('A number that was only looked at stays as the design holds it', async () => {
  const { stored } = show(
    <>
      <DimensionField name="left" leftLabel="Left" placeholder="" isMetric onClick={() => {}} />
      <IntegerField name="skip" leftLabel="Skip" placeholder="" maxInt={29} />
    </>,
    { left: 8.5, skip: 3 },
  );
  for (const field of ['Left', 'Skip']) {
    await userEvent.click(page.getByLabelText(field));
    await userEvent.keyboard('{Tab}');
  }
  // Nothing is expected to happen, so there is nothing to poll for; a late store gets time to show
  // itself.
  await wait(150);
  expect([stored('left'), stored('skip')]).toEqual([8.5, 3]);
});

test('A slider takes typed values into its range, and Escape takes them back', async () => {
  const onChange = vi.fn();
  show(<Slider value={12} min={0} max={50} step={1} onChange={onChange} description="Dash" resetValue={0} />);
  const type = async (keys: string) => {
    await userEvent.click(page.getByTitle('Click to type a value'));
    await userEvent.keyboard(keys);
  };
  // 70 is beyond max and arrives as 50.
  await type('70{Enter}');
  await type('abc{Enter}');
  await type('7{Escape}');
  // The arrow steps from the typed 9, not from the value 12, and reports 10 at once. Escape then
  // adds no further call.
  await type('9{ArrowUp}{Escape}');
  await userEvent.click(page.getByTitle('Reset to default'));
  await userEvent.click(page.getByLabelText('More'));
  // abc and the escaped 7 leave no trace. Reset reports 0, and More gives 13 because the value
  // prop is still 12.
  expect(onChange.mock.calls.flat()).toEqual([50, 10, 0, 13]);
});

test('A long list opens at its current option, and is searched and chosen from by keys', async () => {
  const options = Array.from({ length: 5000 }, (_, value) => ({ label: `Font ${value}`, value }));
  const onEnter = vi.fn();
  const onNext = vi.fn();
  const field = { value: 3000, change: vi.fn() };
  const hooks = { onEnter, onNext, onEnterSearchSelect: true };
  show(<OrvSelect label="Font" field={field} options={options} defaultValue={options[3000]} {...hooks} />);
  const box = page.getByRole('combobox', { name: 'Font' });
  await userEvent.click(box);
  await expect.element(page.getByRole('option', { name: 'Font 3000' })).toBeVisible();
  // Only the rows around the visible part are in the page, not all 5000.
  expect(page.getByRole('option').elements().length).toBeLessThan(30);
  await userEvent.keyboard('{ArrowRight}');
  // The search also matches inside a label: "t 4321" is found in "Font 4321" and nowhere else.
  await userEvent.keyboard('t 4321');
  await expect.element(page.getByRole('option', { name: 'Font 4321' })).toBeVisible();
  // The right arrow is pressed twice in this test, once with an empty search and once behind typed
  // text, and just one of the two may call onNext.
  await userEvent.keyboard('{ArrowRight}{Enter}');
  // Clicked once more, it is searched anew.
  await userEvent.click(box);
  await userEvent.keyboard('t 1234{Enter}');
  // Had the second search kept the first text, "t 4321t 1234" would have found nothing to choose.
  expect(field.change.mock.calls).toEqual([[4321], [1234]]);
  expect([onEnter.mock.calls.length, onNext.mock.calls]).toEqual([2, [[1]]]);
});

test('A menu shows what its choice has changed, and stays where one tries choices', async () => {
  const menu = (name: string, staysOpen: boolean) => (
    <PanelMenu name={name} staysOpen={staysOpen}>
      <Choice isChosen={false} onChoose={() => {}}>
        {`One ${name}`}
      </Choice>
    </PanelMenu>
  );
  show([menu('Color', false), menu('Kind', true)]);
  for (const name of ['Color', 'Kind']) {
    await userEvent.click(page.getByRole('button', { name }));
    await userEvent.click(page.getByRole('menuitemradio', { name: `One ${name}` }));
  }
  // The locator has to match a single element, so this holds only if the menu of Color has closed
  // and that of Kind is still open.
  await expect.element(page.getByRole('menuitemradio')).toHaveTextContent('One Kind');
});

test('A hover popup waits until the pointer rests, and lets it in', async () => {
  const onClick = vi.fn();
  show(
    <div style={{ padding: 200 }}>
      <OrvPopper
        hoverable
        content={
          <button type="button" onClick={onClick}>
            Copy
          </button>
        }
      >
        <button type="button">Printer</button>
      </OrvPopper>
    </div>,
  );
  await userEvent.hover(page.getByText('Printer'));
  // Within 250 ms the popup must not be there yet; the next lines then wait until it is.
  await wait(250);
  expect(page.getByText('Copy').elements()).toHaveLength(0);
  await expect.element(page.getByText('Copy')).toBeVisible();
  // The pointer has to leave the trigger to get here, so the popup must outlive that way for the
  // click to arrive.
  await userEvent.click(page.getByText('Copy'));
  expect(onClick).toHaveBeenCalledOnce();
  await userEvent.hover(document.documentElement, { position: { x: 5, y: 650 } });
  await vi.waitFor(() => expect(page.getByText('Copy').elements()).toHaveLength(0));
});

test('A popup takes no click of a neighbour, and waits for the pointer on its way', async () => {
  const clicked: string[] = [];
  const click = (name: string) => () => void clicked.push(name);
  show(
    <div data-panel style={{ display: 'flex', marginLeft: 400, width: 400 }}>
      {['Calibrate', 'Feed', 'Reset'].map((name) => (
        <OrvPopper
          key={name}
          hoverable
          content={
            <button type="button" onClick={click(`${name} all`)}>
              {name} all
            </button>
          }
        >
          <button type="button" style={{ width: 130, height: 40 }} onClick={click(name)}>
            {name}
          </button>
        </OrvPopper>
      ))}
    </div>,
  );
  // Without exact, "Reset" would also match the button "Reset all" in the popup.
  const named = (name: string) => page.getByRole('button', { name, exact: true });
  await userEvent.hover(named('Reset'));
  await expect.element(named('Reset all')).toBeVisible();
  // On the neighbour, which waits with its own popup.
  await userEvent.hover(named('Feed'));
  // A popup that holds a button lets the pointer rest for 1500 ms on its way, so after 1000 ms it
  // must still be open, and the neighbour's must not have replaced it.
  await wait(1000);
  await expect.element(named('Reset all')).toBeVisible();
  await userEvent.click(named('Reset all'));
  await userEvent.hover(named('Reset'));
  await expect.element(named('Reset all')).toBeVisible();
  await userEvent.click(named('Calibrate'));
  // Each click reached what was aimed at: the button in the popup first, then a neighbour while
  // the popup of Reset was open.
  expect(clicked).toEqual(['Reset all', 'Calibrate']);
  await userEvent.hover(named('Feed'));
  await expect.element(named('Feed all')).toBeVisible();
  await expect.element(named('Reset all')).not.toBeInTheDocument();
  // A few pixels tell nothing of where the pointer goes, the next ones do.
  await userEvent.hover(named('Feed'), { position: { x: 126, y: 20 } });
  // The buttons are 130 px wide, so from 126 in one to 4 in the next is a move of about 8 px,
  // below the 16 px from which a direction is read.
  await userEvent.hover(named('Reset'), { position: { x: 4, y: 20 } });
  // On to the middle of the button, some 61 px further: now the direction counts, and it leads
  // away from the popup of Feed.
  await userEvent.hover(named('Reset'));
  await wait(800);
  // 800 ms and at most 100 more stay below the 1500 ms of rest, so Reset can only have opened
  // because the pointer was found to go elsewhere, not because its time ran out.
  await expect.element(named('Reset all'), { timeout: 100 }).toBeVisible();
});

test('A hover popup stays when a menu in it reaches beyond, and goes with a click elsewhere', async () => {
  const sizes = ['Small', 'Medium', 'Large'].map((size) => (
    <Choice key={size} isChosen={false} onChoose={() => {}}>
      {size}
    </Choice>
  ));
  const menu = <PanelMenu name="Size">{sizes}</PanelMenu>;
  show(
    <OrvPopper hoverable content={menu}>
      <button type="button">Label</button>
    </OrvPopper>,
  );
  await userEvent.hover(page.getByText('Label'));
  await userEvent.click(page.getByRole('button', { name: 'Size' }));
  await userEvent.click(page.getByText('Large'));
  await userEvent.hover(document.documentElement, { position: { x: 600, y: 600 } });
  // Gives a delayed closing time to happen. The click that follows is at the same place, so it is
  // the click that closes the popup, not where the pointer is.
  await wait(400);
  await expect.element(page.getByRole('button', { name: 'Size' })).toBeVisible();
  await userEvent.click(document.documentElement, { position: { x: 600, y: 600 } });
  await expect.element(page.getByRole('button', { name: 'Size' })).not.toBeInTheDocument();
});

test('Escape closes a hover popup at once, also while something in it has the focus', async () => {
  const inside = <button type="button">Copy</button>;
  show(
    <OrvPopper hoverable content={inside}>
      <button type="button">Label</button>
    </OrvPopper>,
  );
  // Keyboard focus on the trigger opens the popup as well, without any pointer.
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByText('Copy')).toBeVisible();
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByText('Copy')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  // The focus goes back to the trigger, and although focus opens the popup, this return must not
  // open it again.
  await expect.element(page.getByText('Label')).toHaveFocus();
  await vi.waitFor(() => expect(page.getByText('Copy').elements()).toHaveLength(0));
  // Leaves the trigger backwards and comes back to it: Escape holds only until the next focus.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Tab}');
  await expect.element(page.getByText('Copy')).toBeVisible();
});

test('Colours are typed as CMYK; white is stored as a near-white', async () => {
  const onColorChange = vi.fn();
  show(<OrvColor color="#FEFFFF" onColorChange={onColorChange} showCmyk />);
  // The near-white is shown as pure white, without a trace of cyan.
  expect(text('CMYK')).toBe('C0 M0 Y0 K0');
  const type = async (typed: string) => {
    await userEvent.click(page.getByLabelText('CMYK'));
    await userEvent.fill(page.getByLabelText('CMYK'), typed);
    await userEvent.keyboard('{Enter}');
  };
  // One of the four parts is missing, so this is no colour and causes no call.
  await type('C0 M0 Y0');
  await type('cmyk(0, 100, 100, 0)');
  await type('white');
  expect(onColorChange.mock.calls.flat()).toEqual(['#FF0000', '#FEFFFF']);
});

test('Colours are typed as digits or by name', async () => {
  const onColorChange = vi.fn();
  show(<OrvColor color="#000000" onColorChange={onColorChange} />);
  // An empty end presses no key, so the text is filled in but not confirmed.
  const type = async (typed: string, end = '{Enter}') => {
    await userEvent.fill(page.getByRole('textbox', { name: 'Color Code' }), typed);
    if (end) await userEvent.keyboard(end);
  };
  await type('f80');
  await type('nonsense');
  // Text that is no colour stays in the field for correction, and reports nothing.
  expect(text('Color Code')).toBe('nonsense');
  await type('white', '{Tab}');
  // Six digits show at once; leaving the field stores them.
  await type('#1d70c5', '');
  await vi.waitFor(() => expect(onColorChange).toHaveBeenLastCalledWith('#1D70C5'));
  // The short form doubles its digits, f80 to FF8800, and white becomes the near-white. The full
  // list also shows that no colour was reported twice.
  expect(onColorChange.mock.calls.flat()).toEqual(['#FF8800', '#FEFFFF', '#1D70C5']);
});
