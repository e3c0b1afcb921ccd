import { DOMSerializer, type Node } from 'prosemirror-model';
import type { NodeView } from 'prosemirror-view';

/** What can be done with a quotation. Each action has a control of its own, named by its element. */
export type QuotationActions = Record<'qs' | 'qp' | 'qd', { name: string; run: (quotation: Node) => void }>;

/** A quotation with its controls, which are no part of the note. */
export function quotationView(node: Node, actions: QuotationActions): NodeView {
  const dom = document.createElement(node.attrs['tag']);
  for (const [name, value] of Object.entries<string>(node.attrs['own'])) dom.setAttribute(name, value);
  const contentDOM = document.createElement('div');
  const controls = document.createElement('qa');
  controls.contentEditable = 'false';
  let shown = node;
  for (const [tag, { name, run }] of Object.entries(actions)) {
    const control = document.createElement(tag);
    control.role = 'button';
    control.tabIndex = 0;
    control.ariaLabel = name;
    const act = (event: Event) => {
      event.preventDefault();
      run(shown);
    };
    control.addEventListener('click', act);
    control.addEventListener('keydown', (event) => {
      if (event.key === 'Enter' || event.key === ' ') act(event);
    });
    controls.append(control);
  }
  dom.append(contentDOM, controls);
  return {
    dom,
    contentDOM,
    update(next) {
      if (!next.hasMarkup(shown.type, shown.attrs)) return false;
      shown = next;
      return true;
    },
    stopEvent: ({ target }) => controls.contains(target as HTMLElement),
    // An input method can take the controls away with the text beside them.
    ignoreMutation: ({ type, target }) => type !== 'selection' && controls.contains(target),
  };
}

/**
 * Chrome takes a plain "div" away that is all of another element when its last line is emptied. From a phone's keyboard that
 * looked like Enter, and the last letter stayed.
 */
export function boxView(node: Node): NodeView {
  const { dom, contentDOM } = DOMSerializer.renderSpec(document, node.type.spec.toDOM!(node));
  dom.dataset['pmBox'] = '';
  return { dom, contentDOM };
}
