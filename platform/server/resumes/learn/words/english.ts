import { phrases, words } from './lists'

/** Names as they stand in English résumés. */
export const english = {
  names: words(`
  Lily Kevin Grace Tom Emma Jason Amy Leo Sophie Eric Cathy Daniel Yuki Chloe Ray Vivian Oscar
  Iris
`),
  family: words(`
  Wang Li Zhang Liu Chen Yang Zhao Huang Zhou Wu Xu Sun Hu Zhu Gao Lin He Guo Ma Luo Ouyang Situ
  Zhuge Murong Xie Qian Deng Cao Jiang Shen Tang Feng Pan Lu Tian Dong Yuan Cai
`),
  given: words(`
  Xiaoming Yutong Haoran Siyuan Jiayi Zihan Yiran Mengqi Ruoxi Tianyu Wenjing Kai Rui Yue Bowen
  Zixuan
`),
  schools: phrases(`
  University of Manchester | Boston University | University of California, Davis |
  Imperial College London | New York University | Zhejiang University | Fudan University |
  Wuhan University of Technology | The University of Hong Kong |
  National University of Singapore | University of Toronto | Monash University |
  Beijing Foreign Studies University | Shenzhen Institute of Design | University of Edinburgh |
  Jiangsu Normal University | The University of Sydney | Purdue University | Durham University |
  Shanghai Business School
`),
  majors: phrases(`
  Computer Science | Finance | Accounting | Marketing | Data Science | Mechanical Engineering |
  Economics | Applied Mathematics | International Relations | Electrical Engineering |
  Supply Chain Management | Architecture | Education | Biology | English Literature |
  Statistics | Civil Engineering | Business Analytics
`),
  degrees: phrases(`
  Bachelor of Science in | Master of Science in | BSc | MSc | BA in | MA in |
  Bachelor of Engineering in | M.S. in | B.A., | Master of | Ph.D. in | BEng | B.S. in
`),
  orgs: phrases(`
  Bluewave Technologies | Northbridge Capital | Harbor & Finch Consulting |
  Sunrise Logistics Co., Ltd. | Orchid Media Group | Greenfield Foods Inc. | Silverline Bank |
  Kite Robotics | Maple Health | Atlas Advisory LLP | Tencent | Deloitte | Lotus Hotel Shanghai |
  Jade Securities | Pine Street Studio | City Museum | Riverside Hospital | ByteDance |
  Cedar Software Ltd | Unilever China
`),
  posts: phrases(`
  Software Engineer Intern | Marketing Assistant | Research Assistant | Data Analyst Intern |
  Product Manager Intern | Audit Intern | Teaching Assistant | Financial Analyst |
  Summer Intern | Business Development Intern | Graphic Designer | Operations Associate |
  Consultant | Investment Banking Analyst | Volunteer Teacher | Barista | Legal Intern |
  Mechanical Engineer | Junior Accountant | Content Editor
`),
  clubs: phrases(`
  Chinese Students Association | Debate Club | Student Union | Volunteer Society |
  Robotics Club | Photography Society | Business Case Club | Women in Tech | Model United Nations
`),
  clubPosts: words(`
  President Vice-President Treasurer Secretary Member Captain Volunteer Director Founder
  Coordinator
`),
  projects: phrases(`
  Traffic Sign Recognition | Campus Food Delivery App | House Price Prediction |
  Autonomous Line-Following Car | Brand Strategy for a Tea House | Stock Volatility Modelling |
  Community Garden Survey | Library Seat Booking System | Low-Cost Water Filter |
  Sentiment Analysis of Film Reviews
`),
  roles: phrases(`
  Team Leader | Project Lead | Developer | Team Member | Individual Project | Researcher
`),
  verbs: words(`
  Developed Designed Led Built Analysed Conducted Managed Organised Supported Wrote Improved
  Created Coordinated Prepared Assisted Launched
`),
  things: phrases(`
  a dashboard for weekly sales reports | market research on 12 competitors |
  the migration of three services | a team of 5 students |
  financial models for two acquisitions | customer interviews and summarised the findings |
  social media campaigns in two languages | unit tests for the payment module |
  training material for new staff | audit working papers for four clients |
  a literature review of 40 papers | weekly meetings with suppliers
`),
  results: phrases(`
  , reducing processing time by 30% | , which increased traffic by 18% | , reaching 2,000 users |
  , saving 12 hours a week | , with an accuracy of 93% | . |
  , presented to management | , raising 20,000 yuan
`),
  awards: phrases(`
  Dean's List | First-Class Scholarship | National Scholarship | Outstanding Graduate |
  Second Prize, Mathematical Contest in Modeling | Best Paper Award | Merit Student |
  Gold Medal, Business Case Competition
`),
  skills: words(`
  Python R SQL Excel Tableau MATLAB Java Photoshop Figma AutoCAD Stata PowerPoint Git LaTeX
`),
  tests: phrases(`
  IELTS 7.5 | TOEFL 105 | GRE 325 | GMAT 710 | CET-6 580 | CFA Level I | HSK 6
`),
  places: words(`
  London Shanghai Beijing Boston Singapore Shenzhen Manchester Toronto Hangzhou Sydney
`),
  traits: phrases(`
  Motivated graduate with a strong interest in data and people. |
  Detail-oriented analyst who enjoys working in international teams. |
  Seeking a full-time role where I can combine engineering and design. |
  Quick learner with two internships in consulting and finance.
`),
  hyphened: phrases(`
  Sun Yat-sen University | Xi'an Jiaotong-Liverpool University | Coca-Cola |
  Rolls-Royce Power Systems | Johnson & Johnson | Asia-Pacific Research Centre |
  Marks & Spencer | PricewaterhouseCoopers Zhong Tian LLP |
  United Nations Development Programme | King's College London | Procter & Gamble | Kuehne+Nagel
`),
}

/** What more of them are made of: `{c}` stands for a town, `{f}` for a field. */
export const englishParts = {
  divisions: phrases(`
  Growth Marketing | Corporate Banking | Risk Consulting | Outreach | Sponsorship | Public Policy |
  Supply Chain | Equity Research | External Affairs | Programmes | Customer Success | Training |
  Transaction Services | Brand Strategy | Logistics | Alumni Relations | Membership | Membrane R&D |
  Global Markets | Infrastructure | Communications | Fundraising | Technology Risk
`),
  heads: phrases(`
  Director | Head | Deputy Head | Vice Chair | Co-Director | Manager | Chief | Vice Director |
  Chair | Assistant Director
`),
  cities: phrases(`
  London | Leeds | Edinburgh | Bristol | Boston | Davis | Austin | Seattle | Toronto |
  Vancouver | Sydney | Melbourne | Singapore | Hong Kong | Shanghai | Beijing | Shenzhen |
  Guangzhou | Hangzhou | Ningbo | Suzhou | Chengdu | Wuhan | Nanjing | Qingdao | Xiamen |
  Dalian | Haikou | Sanya | Tokyo | Berlin | Munich | Paris | Zurich | New York | San Diego
`),
  regions: words(`
  UK USA China Canada Australia Japan Germany CA MA NY TX WA IL Zhejiang Guangdong Jiangsu Hainan
  France Switzerland
`),
  schoolKinds: phrases(`
  {c} University | University of {c} | {c} University of Technology | {c} Normal University |
  {c} Institute of Technology | {c} College | {c} Business School |
  {c} University of Finance and Economics | {c} University of Foreign Studies |
  {c} Medical University | The University of {c} | {c} Polytechnic |
  {c} International Studies University | South China University of {f} |
  {c} Vocational College of {f} | {c} Academy of Fine Arts | {c} No. 2 High School
`),
  fields: phrases(`
  Technology | Tourism | Engineering | Agriculture | Commerce | Science and Technology
`),
  majors: phrases(`
  International Marketing | Business English | Hotel Management | Public Health |
  Human Resource Management | Chemical Engineering | Materials Science and Engineering |
  Information Systems | Data Science | Environmental Policy | Industrial Design | Journalism |
  Psychology | Translation and Interpreting | Financial Engineering | Software Engineering |
  Biotechnology | Urban Planning | Law | Mathematics and Statistics | Logistics Management |
  Graphic Design | Nursing | Sociology | Physics | Artificial Intelligence |
  Economics and Finance | Early Childhood Education | Automotive Engineering |
  Electrical Engineering and Information Technology | Logistics and Supply Chain Management |
  Law and Economics | Electronic Science and Technology | Microelectronics |
  Politics, Philosophy and Economics | Hotel and Tourism Management | Music Performance
`),
  degrees: words(`
  BMgt BCom BBA BSc MSc BA MA BEng MEng MBA PhD B.A. B.S. M.S. M.A. B.Sc. M.Sc. B.Eng. LLB LLM
  Bachelor Master Diploma Ph.D.
`),
  orgWords: words(`
  Lumina Harbour Northgate Blue Silver Pioneer Summit Vertex Orient Golden Pacific Crystal Nova
  Apex Horizon Jade Willow Falcon Delta Aurora Maple Stone River Bright Union Alpha Cedar Eastern
  Global Prime Everest Cloud Sigma
`),
  orgKinds: words(`
  Cosmetics Trading Capital Consulting Hotel Logistics Software Biotech Media Securities Motors
  Foods Robotics Education Insurance Energy Pharma Textiles Airlines Design Advisors Partners
  Systems Networks Labs Restaurant Museum Hospital Bank Gallery Resort Travel
`),
  orgEnds: phrases(`
  Co., Ltd. | Ltd | Inc. | Group | LLP | (China) Co., Ltd. | GmbH | & Co. | International |
  Corporation | Company | AG | SE | K.K. | Pte. Ltd. | plc
`),
  postFields: phrases(`
  Marketing | Software Engineering | Data Science | Audit | Tax | Research | Product |
  Operations | Human Resources | Finance | Supply Chain | Front Office | Food & Beverage |
  Working Student | Part-time Teaching | Consumer Practice | Product Marketing | Graduate |
  Sales | Legal | Mechanical Design | Quality Assurance | UX Design | Investment Banking |
  Social Media | Public Relations | Backend | Teaching | Customer Service | Business Analysis
`),
  postKinds: words(`
  Intern Assistant Trainee Analyst Associate Engineer Manager Coordinator Specialist Officer
  Consultant Volunteer Developer Designer Executive Representative Planner Buyer Clerk Tutor
  Editor Scientist Technician Supervisor Advisor Nurse Accountant Architect Agent Producer
  Reporter Interpreter Translator Secretary Lead Fellow Instructor Operator Researcher Strategist
  Partner Inspector Merchandiser Ambassador
`),
  projects: phrases(`
  TinyKV | MiniOS | Course Planner | Low-cost Paper Sensor for Lead in Drinking Water |
  Predicting Bike Demand with Weather Data | A Mobile App for Campus Carpooling |
  Smart Greenhouse | Graduation Thesis: Women in Rural Commerce |
  Market Entry Plan for a Coffee Brand | Formula Student Suspension Design |
  Open-Source Chess Engine | Speech Recognition for Dialects | Redesign of a Library Website |
  Wind Tunnel Test of a Glider | LingoLeap | Museum Audio Guide
`),
  projectRoles: words(`
  Author Developer Leader Designer Researcher Member Founder
`),
  verbs: phrases(`
  Designed and delivered | Supported | Drafted | Translated | Tested | Handled | Measured | Cut |
  Trained | Collected and cleaned | Negotiated | Presented | Wrote | Automated | Reviewed |
  Served | Ran | Helped | Planned | Maintained | Responsible for | Participated in
`),
  things: phrases(`
  a job queue that handles 20,000 tasks per minute |
  due diligence on three healthcare companies |
  contracts and business letters for the export team | product pages for the Japanese market |
  a survey of 300 students on study habits | guest check-ins and complaints in two languages |
  the monthly closing of two subsidiaries | finite element models of a gearbox housing |
  six lessons a week for pupils aged 8 to 12 | a recommendation model with PyTorch |
  the annual charity run with 40 volunteers | cell cultures and western blots |
  press releases and a weekly newsletter | daily stock reports and re-orders |
  a chatbot prototype with the support team | floor plans and renderings for a boutique hotel |
  shipping documents for 60 containers | interviews with local farmers
`),
}
