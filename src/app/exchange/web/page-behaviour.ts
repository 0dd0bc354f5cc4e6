/** An address in a text, and where it leads. */
export type AddressPlace = [from: number, to: number, address: string];

/** A shape as readers of a web page find it: what it is called and says, its data, and where its links lead. */
export interface WebShape {
  name?: string;
  text?: string;
  /** The lines that the outline comes with, such as the rows of a table. */
  written?: string;
  /**
   * The places count characters of the value, in ascending order and without overlap, since
   * showDetails cuts the value up in one pass.
   */
  data?: [label: string, value: string, addresses?: AddressPlace[]][];
  /** An address, or the place of a page in the file. */
  links?: { label: string; to: string | number }[];
  /** On a background page, which the search leaves out. */
  behind?: boolean;
}

/**
 * The order of the pages is that of the sections and of the page buttons, which share their index.
 * Shapes are keyed by the data-sid of their elements.
 */
export interface WebPageContent {
  name: string;
  shapes: Record<string, WebShape>;
}

/** What an exported web page does. It is written into the file as it stands, so it uses nothing from outside itself. */
export function pageBehaviour(pages: readonly WebPageContent[]): void {
  const [smallest, largest, step, frameGap, fitGap, mostFound] = [0.1, 4, 1.25, 4, 40, 200];
  const find = <E extends Element = HTMLElement>(selector: string, within: ParentNode = document) =>
    within.querySelector<E>(selector);
  // Here main and the frame are required; the parts without an exclamation mark may be absent, and
  // what needs them is then skipped.
  const main = find('main')!;
  const sections = [...main.querySelectorAll('section')];
  const frame = find('.frame')!;
  const thumbnail = find('.thumbnail');
  const seen = find('.seen');
  const details = find('.details');
  const range = find<HTMLInputElement>('.range');
  const list = [...document.querySelectorAll('.pages button')];
  // Kept from the start because showDetails clears the pane; goTo puts it back for a new page.
  const hint = details?.firstElementChild;
  // No page yet, so that the first goTo does not return early.
  let current = -1;
  let zoom = 1;
  let framed: Element | null = null;

  const make = (tag: string, text = '', className = '') => {
    const element = document.createElement(tag);
    element.textContent = text;
    if (className) element.className = className;
    return element;
  };
  const drawingOf = (page: number) => find<SVGSVGElement>('svg', sections[page])!;

  // Both boxes are in pixels of the window, so their difference is the place within the section,
  // where goTo has put the frame. It stays right when main scrolls, but not when the zoom changes.
  function placeFrame() {
    frame.hidden = !framed;
    if (!framed) return;
    const [box, paper] = [framed.getBoundingClientRect(), sections[current]!.getBoundingClientRect()];
    frame.style.left = `${box.left - paper.left - frameGap}px`;
    frame.style.top = `${box.top - paper.top - frameGap}px`;
    frame.style.width = `${box.width + 2 * frameGap}px`;
    frame.style.height = `${box.height + 2 * frameGap}px`;
  }

  // Marks the part of the page in view, in percent of the page. If main shows the stretch from 250
  // to 750 of a page 1000 wide, the mark starts at 25% and is 50% wide; beyond the edges it is cut
  // off.
  function placeSeen() {
    if (!seen) return;
    const [view, paper] = [main.getBoundingClientRect(), sections[current]!.getBoundingClientRect()];
    const part = (value: number, whole: number) => Math.min(1, Math.max(0, value / whole));
    const [left, right] = [view.left, view.right].map(side => part(side - paper.left, paper.width)) as [number, number];
    const [top, bottom] = [view.top, view.bottom].map(side => part(side - paper.top, paper.height)) as [number, number];
    seen.style.left = `${left * 100}%`;
    seen.style.top = `${top * 100}%`;
    seen.style.width = `${(right - left) * 100}%`;
    seen.style.height = `${(bottom - top) * 100}%`;
  }

  /** Zooms about a point of the window: without one, the middle of the framed shape or of what is seen. */
  function setZoom(value: number, about?: { x: number; y: number }) {
    const view = (framed ?? main).getBoundingClientRect();
    const { x, y } = about ?? { x: view.left + view.width / 2, y: view.top + view.height / 2 };
    // Where the point lies on the page is noted as shares of its size before the zoom changes.
    // With the left edge at 100, a width of 400 and x at 300, that is half. If the page then is
    // 800 wide from the same edge, the spot has moved to 500, and scrolling by 200 brings it back
    // under the point.
    const before = sections[current]!.getBoundingClientRect();
    const [across, down] = [(x - before.left) / before.width, (y - before.top) / before.height];
    zoom = Math.min(largest, Math.max(smallest, value));
    document.documentElement.style.setProperty('--zoom', String(zoom));
    const after = sections[current]!.getBoundingClientRect();
    main.scrollBy(after.left + across * after.width - x, after.top + down * after.height - y);
    if (range) range.value = String(Math.round(zoom * 100));
    placeFrame();
    placeSeen();
  }

  function showWhole() {
    // The measured size includes the present zoom, so the ratio multiplies it. At zoom 1, a page
    // of 1000 by 500 in a main area of 540 by 540 has 500 pixels each way, which gives 0.5.
    const { width, height } = sections[current]!.getBoundingClientRect();
    setZoom(zoom * Math.min((main.clientWidth - fitGap) / width, (main.clientHeight - fitGap) / height));
  }

  /** Each page has an address of its own, which can be sent and which Back returns to. */
  const addressOf = (page: number) => `#${encodeURIComponent(pages[page]!.name)}`;
  // Without a hash it is the first page; a hash that fits no page gives -1.
  const addressed = () => (location.hash ? pages.findIndex((_, page) => addressOf(page) === location.hash) : 0);

  function goTo(page: number) {
    if (page === current) return;
    current = page;
    // The framed element belongs to the page that is being left.
    framed = null;
    if (hint) details.replaceChildren(hint);
    for (const [i, section] of sections.entries()) section.hidden = i !== page;
    for (const [i, button] of list.entries()) button.setAttribute('aria-current', String(i === page));
    const entry = list[page]?.getBoundingClientRect();
    const room = list[page]?.parentElement;
    if (entry && room) {
      const { top, bottom } = room.getBoundingClientRect();
      // Scrolls the list just far enough to show the entry: one of the two terms is negative above
      // the view or positive below it, and both are 0 inside.
      room.scrollTop += Math.min(0, entry.top - top) + Math.max(0, entry.bottom - bottom);
    }
    sections[page]!.append(frame);
    find('.place')!.textContent = `${pages[page]!.name}  (${page + 1} of ${pages.length})`;
    if (thumbnail) {
      find('svg', thumbnail)?.remove();
      thumbnail.prepend(drawingOf(page).cloneNode(true));
    }
    placeFrame();
    placeSeen();
  }

  // The page changes before the hash does, so the hashchange that follows finds it current and
  // does nothing.
  function visit(page: number) {
    goTo(page);
    if (addressed() !== page) location.hash = addressOf(page);
  }

  function follow(to: string | number) {
    if (typeof to === 'string') open(to, '_blank', 'noopener');
    else {
      visit(to);
      showWhole();
    }
  }

  // The href lets the browser show and copy the address, while a click goes through follow.
  function makeLink(label: string, to: string | number) {
    const link = make('a', label) as HTMLAnchorElement;
    link.href = typeof to === 'string' ? to : addressOf(to);
    link.addEventListener('click', event => {
      event.preventDefault();
      follow(to);
    });
    return link;
  }

  function showDetails(shape: WebShape | undefined) {
    if (!details) return;
    details.replaceChildren();
    const { name, text, data = [], links = [] } = shape ?? {};
    if (shape) details.append(make('b', name || text || 'Shape'));
    // Without a name, the text is already the heading.
    if (name && text) details.append(make('p', text));
    if (data.length) {
      const table = make('table');
      for (const [label, value, addresses = []] of data) {
        const row = make('tr');
        const cell = make('td');
        // The end of the last link: in 'see a.b now' with a link from 4 to 7, 'see ' is added,
        // then the link, and ' now' after the loop.
        let end = 0;
        for (const [from, to, address] of addresses) {
          cell.append(value.slice(end, from), makeLink(value.slice(from, to), address));
          end = to;
        }
        cell.append(value.slice(end));
        row.append(make('th', label), cell);
        table.append(row);
      }
      details.append(table);
    }
    for (const { label, to } of links) details.append(makeLink(label, to));
    if (!data.length && !links.length) details.append(make('p', 'This shape has no shape data.'));
  }

  /** Frames the outermost shape around an element. */
  function frameAround(element: Element) {
    framed = element;
    // Climbs from the parent, because closest also matches the element it starts at and would not
    // get any further.
    for (let up: Element | null = element; up; up = up.parentElement?.closest('[data-sid]') ?? null) framed = up;
    placeFrame();
  }

  /** The shape at an element that says most, the innermost with data or links, with the nearest links around. */
  function shapeAt(element: Element): WebShape | undefined {
    const around: WebShape[] = [];
    for (let up: Element | null = element; up; up = up.parentElement?.closest('[data-sid]') ?? null) {
      const shape = pages[current]!.shapes[up.getAttribute('data-sid')!];
      if (shape) around.push(shape);
    }
    // Runs from the inside out, so links and data may come from different shapes: a part with data
    // but no links keeps its data and gets the links of the group around it.
    const links = around.find(shape => shape.links)?.links;
    const shape = around.find(({ data, links }) => data || links) ?? around[0];
    return shape && { ...shape, links };
  }

  main.addEventListener('click', event => {
    const clicked = (event.target as Element).closest('[data-sid]');
    if (!clicked) {
      framed = null;
      placeFrame();
      return;
    }
    const shape = shapeAt(clicked);
    frameAround(clicked);
    showDetails(shape);
    const link = shape?.links?.[0];
    // With a details pane, outside addresses are listed there to be clicked; links to pages are
    // followed at once. Without the pane, the first link is followed wherever it leads.
    if (link && (!details || typeof link.to === 'number')) follow(link.to);
  });
  main.addEventListener('scroll', placeSeen);
  main.addEventListener(
    'wheel',
    event => {
      // Pinching on a touchpad also arrives as a wheel event with Ctrl. The listener must not be
      // passive, or the browser would ignore preventDefault and zoom as well. The event itself
      // serves as the point, as its x and y are those of the pointer.
      if (!event.ctrlKey) return;
      event.preventDefault();
      setZoom(zoom * (event.deltaY < 0 ? 1.1 : 1 / 1.1), event);
    },
    { passive: false },
  );
  addEventListener('resize', placeSeen);

  for (const [i, button] of list.entries()) button.addEventListener('click', () => follow(i));
  find('.out')?.addEventListener('click', () => setZoom(zoom / step));
  find('.in')?.addEventListener('click', () => setZoom(zoom * step));
  find('.fit')?.addEventListener('click', showWhole);
  range?.addEventListener('input', () => setZoom(Number(range.value) / 100));

  // Brings the spot under the pointer to the middle of main: a quarter across the thumbnail is a
  // quarter across the page.
  const pan = ({ clientX, clientY }: PointerEvent) => {
    const box = thumbnail!.getBoundingClientRect();
    const [paper, view] = [sections[current]!.getBoundingClientRect(), main.getBoundingClientRect()];
    main.scrollBy(
      paper.left + ((clientX - box.left) / box.width) * paper.width - (view.left + view.width / 2),
      paper.top + ((clientY - box.top) / box.height) * paper.height - (view.top + view.height / 2),
    );
  };
  thumbnail?.addEventListener('pointerdown', event => {
    event.preventDefault();
    // Capturing keeps the moves coming when the pointer leaves the thumbnail, and tells
    // pointermove that a drag is going on.
    thumbnail.setPointerCapture(event.pointerId);
    pan(event);
  });
  thumbnail?.addEventListener('pointermove', event => {
    if (thumbnail.hasPointerCapture(event.pointerId)) pan(event);
  });

  const field = find<HTMLInputElement>('.search');
  field?.addEventListener('input', () => {
    const wanted = field.value.trim().toLowerCase();
    const results = find('.results')!;
    results.replaceChildren();
    if (!wanted) return;
    let count = 0;
    for (const [number, { name: pageName, shapes }] of pages.entries()) {
      for (const [id, { name = '', text = '', written = '', data = [], behind }] of Object.entries(shapes)) {
        if (behind || count >= mostFound) continue;
        const isFound = (line: string) => line.toLowerCase().includes(wanted);
        // The matching line of a table labels the result if the shape has no text.
        const row = written.split('\n').find(isFound);
        // Line breaks between the parts prevent a match that starts in one and ends in the next.
        if (!row && !isFound([name, text, ...data.map(([label, value]) => `${label}\n${value}`)].join('\n'))) continue;
        count++;
        const button = make('button', text || row || name || 'Shape');
        button.append(make('small', pageName));
        button.addEventListener('click', () => {
          // Must come before the frame is set: goTo clears it, and elements of a hidden section
          // have no size.
          visit(number);
          const element = find(`[data-sid="${CSS.escape(id)}"]`, sections[number]);
          if (!element) return;
          frameAround(element);
          showDetails(shapes[id]);
          frame.scrollIntoView({ block: 'center', inline: 'center' });
        });
        results.append(button);
      }
    }
    if (!count) results.append(make('p', 'No shapes match.'));
  });

  for (const [page, { shapes }] of pages.entries()) {
    for (const element of sections[page]!.querySelectorAll('[data-sid]')) {
      if (shapes[element.getAttribute('data-sid')!]?.links) element.classList.add('linked');
    }
  }
  addEventListener('hashchange', () => {
    // Reached by Back or by an edited address; unknown names are ignored.
    const page = addressed();
    if (page < 0 || page === current) return;
    goTo(page);
    showWhole();
  });
  // A page must be current before anything is measured, and fitting waits for the next frame.
  goTo(Math.max(0, addressed()));
  requestAnimationFrame(showWhole);
}
