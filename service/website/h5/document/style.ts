/** Also goes with the document into its pictures. */
export const documentStyle = `
  article {
    color: #22282f;
    font: 11pt/1.6 system-ui, sans-serif;
    line-break: strict;
    overflow-wrap: anywhere;
  }
  article p, article h1, article h2, article h3, article h4, article h5, article h6 {
    margin: 0;
    font-weight: inherit;
  }
  article h1, article h2, article h3 { font-weight: 700; }
  article .item { position: relative; }
  article .mark { position: absolute; right: 100%; margin-right: 8px; white-space: nowrap; }
  article span { white-space: pre-wrap; }
  article img { max-width: 100%; height: auto; vertical-align: middle; }
  article table { width: 100%; margin: 8px 0; border-collapse: collapse; table-layout: fixed; }
  article td { padding: 6px 8px; border: 1px solid #c9ced6; vertical-align: top; }
`
