/**
 * Holds the sets of colours that the mind map can be drawn in.
 */
export interface Theme {
  background: string
  text: string
  root: string
  rootText: string
  /** Of the root's branches, one after the other. */
  branches: string[]
}

/**
 * The map starts with the first and switches in this order. The last one has a light root with
 * dark text on it, as its ground is dark.
 */
export const themes: Theme[] = [
  {
    background: '#ffffff',
    text: '#22282f',
    root: '#1062ed',
    rootText: '#ffffff',
    branches: ['#1062ed', '#0e9f7a', '#e07a10', '#8250df', '#d6416b', '#0b8fb3'],
  },
  {
    background: '#fbf7f0',
    text: '#3b332b',
    root: '#4a3f35',
    rootText: '#fffaf2',
    branches: ['#b4532a', '#6b7f3a', '#a0782c', '#7d5a8c', '#3d7a80', '#a8485a'],
  },
  {
    background: '#171b22',
    text: '#e8ecf2',
    root: '#e8ecf2',
    rootText: '#171b22',
    branches: ['#6ea8ff', '#5cd6b0', '#ffb866', '#c39bff', '#ff8fae', '#66d3f0'],
  },
]
