/**
 * The outermost element that a page itself draws around this one. What is put there is free of the
 * layers and movements in between, has the page's colours, and is hidden and closed with the page.
 */
export function pageRootOf(element: HTMLElement): HTMLElement {
  let root = element.parentElement ?? document.body
  while (root.parentElement && !isPage(root) && !isPage(root.parentElement)) {
    root = root.parentElement
  }
  return root
}

function isPage(element: HTMLElement) {
  return element.matches('[data-page], body')
}
