/*
 * Holds the styles of the page for a shared recording as one constant text, which that page puts
 * into its style element. The content is a narrow column of white cards on grey, with the link to
 * the app fixed over the lower edge. The large padding below the body keeps the last lines clear
 * of that footer, and the footer lets taps through everywhere but on its link.
 */
import { raw } from 'hono/html'

/**
 * Marked as raw because html would otherwise turn the > in "p > span" into an entity, which a
 * style element does not read back. The negative margins of the buttons cancel their padding, so
 * the area to tap grows while the text stays in place.
 */
export const sharedRecordStyle = raw(`
  html {
    background: #f4f4f6;
  }
  body {
    max-width: 680px;
    margin: 0 auto;
    padding: 28px 20px calc(112px + env(safe-area-inset-bottom));
    color: #22282f;
    font: 16px/1.75 system-ui, sans-serif;
    line-break: strict;
    overflow-wrap: anywhere;
  }
  h1 {
    margin: 0;
    font-size: 24px;
    line-height: 1.4;
    text-wrap: balance;
  }
  p {
    margin: 0;
  }
  header p,
  .note {
    margin: 6px 0 0;
    color: #6b6b6b;
    font-size: 14px;
  }
  audio {
    display: block;
    width: 100%;
    margin: 18px 0 0;
  }
  .note {
    margin-top: 40px;
    text-align: center;
  }
  section {
    margin: 20px 0 0;
    padding: 20px;
    border-radius: 16px;
    background: #fff;
  }
  h2 {
    margin: 0;
    font-size: 18px;
    line-height: 1.5;
  }
  h3,
  h4 {
    margin: 18px 0 4px;
    font-size: 16px;
    line-height: 1.5;
  }
  h4 {
    color: #6b6b6b;
    font-size: 13px;
    font-weight: 500;
  }
  .text {
    margin: 8px 0;
  }
  p > span {
    white-space: pre-wrap;
  }
  table {
    display: block;
    margin: 8px 0;
    overflow-x: auto;
    border-collapse: collapse;
    overflow-wrap: normal;
  }
  th,
  td {
    padding: 4px 16px 4px 0;
    text-align: start;
    vertical-align: top;
  }
  button {
    padding: 6px 4px;
    margin: -6px -4px;
    border: 0;
    background: none;
    color: #1062ed;
    font: 500 13px/1.5 system-ui, sans-serif;
    font-variant-numeric: tabular-nums;
    cursor: pointer;
  }
  h3 button {
    margin-inline-end: 2px;
  }
  h4 button {
    margin-inline-start: 2px;
  }
  footer {
    position: fixed;
    inset: auto 0 0;
    display: grid;
    justify-content: center;
    padding: 24px 20px max(24px, env(safe-area-inset-bottom));
    background: linear-gradient(transparent, #f4f4f6 40%);
    pointer-events: none;
  }
  footer a {
    min-width: min(320px, 70vw);
    padding: 12px 24px;
    border-radius: 26px;
    background: #1062ed;
    color: #fff;
    font-weight: 600;
    line-height: 1.6;
    text-align: center;
    text-decoration: none;
    pointer-events: auto;
  }
`)
